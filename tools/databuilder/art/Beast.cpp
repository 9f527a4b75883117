/*
 * Poses a four-legged animal at one moment of an action and hands its limbs, balls and eyes to a
 * Figure. Measures scale with unit.size, and +x points to the head. The legs come first; then
 * trunk, neck and head form a chain, each hung on spots worked out before it.
 */
#include <cmath>

#include "art/Drawing.h"
#include "art/Figure.h"

namespace databuilder {

// Any four-legged animal: a horse by its standard measures, the others by theirs.
void AddBeast(Figure& figure, const Unit& unit, Action action, double phase) {
    const double turn = phase * 2 * M_PI, k = unit.size, tall = 26 * k * unit.height;
    const bool walks = action == Action::Walk;
    const double bob = walks ? std::sin(turn * 2) * 1.4 * k : 0,
                 nod = action == Action::Attack ? std::sin(turn) * 7 : 0;
    const Rgb coat = unit.coat, dark = Lit(coat, 0.6);
    for (const double end : {-1.0, 1.0})
        for (const double side : {-1.0, 1.0}) {
            // Legs at opposite corners share a beat and the other pair runs half a turn behind, as
            // in a trot. A foot lifts while cos(beat) is positive, just when sin(beat) carries it
            // forward, and stays down on its way back.
            const double beat = turn + (end * side > 0 ? 0 : M_PI), step = walks ? std::sin(beat) * 8 * k : 0;
            const Spot foot{end * 14 * k + step, side * 5.5 * k,
                            2 + (walks ? std::max(0.0, std::cos(beat)) * 4 * k : 0)};
            figure.Limb({end * 13 * k, side * 5 * k, tall}, foot + Spot{0, 0, 3 * k}, 6.5 * k, Lit(coat, 0.92));
            figure.Ball(foot, 3.3 * k, dark, 0.5);
        }
    const Spot rump{-14 * k, 0, tall + 4 * k + bob}, chest{13 * k, 0, tall + 5 * k + bob};
    figure.Limb(rump, chest, 21 * k, coat, 1);
    // A neck of 1 puts the crown 26k ahead and 25k above the tops of the legs, a neck of 0 only
    // 23k and 8k.
    const Spot crown{(23 + 3 * unit.neck) * k, 0, tall + (8 + 17 * unit.neck) * k + bob - nod * k};
    figure.Limb(chest + Spot{2 * k, 0, 3 * k}, crown, 11 * k, coat, 1.5);
    const Spot muzzle = crown + Spot{12 * k, 0, -7 * k};
    figure.Limb(crown, muzzle, 9.5 * k, coat, 2);
    figure.Ball(muzzle, 4.3 * k, Lit(coat, 0.82), 2.5);
    if (unit.neck > 0.7)
        figure.Limb(chest + Spot{-4 * k, 0, 13 * k}, crown + Spot{-4 * k, 0, 4 * k}, 5 * k, unit.hair, 1.2);
    figure.Limb(rump + Spot{-9 * k, 0, 4 * k}, rump + Spot{-15 * k, 0, -10 * k}, 4.4 * k, unit.hair, -1);
    for (const double side : {-1.0, 1.0}) {
        figure.Limb(crown + Spot{-1, side * 3.5 * k, 3 * k}, crown + Spot{-1, side * 4.5 * k, 8 * k}, 3.4 * k,
                    Lit(coat, 0.85), 2.5);
        if (unit.horns)
            figure.Limb(crown + Spot{1, side * 4 * k, 4 * k}, crown + Spot{3 * k, side * 9 * k, 10 * k}, 3 * k,
                        Hex(0xf1e6cc), 3);
        if (unit.tusks)
            figure.Limb(muzzle + Spot{0, side * 4 * k, 0}, muzzle + Spot{10 * k, side * 4.5 * k, 0}, 3 * k,
                        Hex(0xf7f0dc), 3);
        const Spot eye = crown + Spot{5 * k, side * 4.2 * k, 0};
        const P2 at = figure.At(eye);
        // An eye whose side is turned well away is left out. The closure copies its values, so it
        // does not depend on the loop's variables.
        if (figure.Depth({0, side, 0}) > -0.5)
            figure.Add(figure.Depth(crown) + 4.5, [=](cairo_t* pen) { Disc(pen, at.x, at.y, 1.5 * k, INK); });
    }
    if (unit.tusks) figure.Limb(muzzle, muzzle + Spot{5 * k, 0, -19 * k}, 6 * k, coat, 2.8);
}

}  // namespace databuilder
