/*
 * Builds a person out of limbs, balls and free shapes that it hands to a Figure. AddHuman sets the
 * pose from action and phase, working upwards from seat to hips, chest and head, and calls AddTool
 * for the right hand and AddHat at the end. Nothing is painted here: the lambdas run later, when
 * the figure draws itself, so they hold copies of what they need. Which part covers which is
 * settled by depth and not by the order of the calls; the small numbers added to a depth put
 * clothes over limbs, hair over the head and hats over both.
 */
#include <cmath>

#include "art/Drawing.h"
#include "art/Figure.h"

namespace databuilder {
namespace {

constexpr Rgb STEEL = Hex(0xc4ccd4), WOOD = Hex(0x8a5f3a), GOLD = Hex(0xf0c040), LEATHER = Hex(0x5a3d28),
              GUN = Hex(0x4a4f58);

void AddHat(Figure& figure, const Unit& unit, Spot head, double r) {
    const P2 at = figure.At(head);
    // The head lies at 4 above its own depth, the hair at 4.5 and the face at 5, so 6 puts a hat
    // over them all.
    const double front = figure.Depth(head) + 6;
    const auto cap = [&](Rgb colour, double low, double grow) {  // the upper part of the head
        figure.Add(front, [=](cairo_t* pen) {
            // The arc runs over the top of the head, since y points down. A positive `low` ends it
            // higher up, as for the beret; a negative one pulls the cap below the middle of the
            // head, as for the helmet.
            cairo_arc(pen, at.x, at.y, r + grow, M_PI + low, 2 * M_PI - low);
            cairo_close_path(pen);
            FillDown(pen, at.y - r, Lit(colour, 1.15), at.y + 2, Lit(colour, 0.8));
        });
    };
    const auto brim = [&](Rgb colour, double width, double y) {
        figure.Add(front + 0.5, [=](cairo_t* pen) { Oval(pen, at.x, at.y + y, width, width * 0.36, colour); });
    };
    const auto plume = [&](Rgb colour) {
        figure.Limb(head + Spot{-r * 0.7, 0, r * 0.9}, head + Spot{r * 0.4, 0, r * 1.35}, 5, colour, 8);
    };
    switch (unit.hat) {
        case Hat::None:
            break;
        case Hat::Cap:
            cap(unit.cloth, 0, 1);
            break;
        case Hat::Straw:
            brim(Hex(0xd9b052), r * 1.65, -2.5);
            figure.Add(front + 1,
                       [=](cairo_t* pen) { Oval(pen, at.x, at.y - r * 0.55, r * 0.85, r * 0.6, Hex(0xeec768)); });
            break;
        case Hat::Helmet:
            cap(STEEL, -0.1, 1.5);
            break;
        case Hat::Crest:
            cap(GOLD, -0.15, 1.5), plume(Hex(0xd03a30));
            break;
        case Hat::Horned:
            cap(STEEL, 0, 1.5);
            for (const double side : {-1.0, 1.0})
                figure.Limb(head + Spot{0, side * r, r * 0.35}, head + Spot{0, side * r * 1.5, r * 1.2}, 3.4,
                            Hex(0xf1e6cc), 7);
            break;
        case Hat::Hood: {  // cloth all around, open where the face is
            const P2 face = figure.At(head + Spot{4.5, 0, -1.5});
            const bool open = figure.FacesViewer();
            // At 5.4 the hood covers the eyes and mouth that AddHuman puts at 5. Its own patch of
            // skin makes the face, and the loop below draws the eyes again over it.
            figure.Add(front - 0.6, [=, cloth = Lit(unit.cloth, 0.9), skin = unit.skin](cairo_t* pen) {
                Disc(pen, at.x, at.y - 0.5, r + 2.4, Lit(cloth, 0.82));
                Disc(pen, at.x - 1, at.y - 1.5, r + 1.2, cloth);
                if (open) Oval(pen, face.x, face.y + 1, r * 0.74, r * 0.8, skin);
            });
            for (const double side : {-1.0, 1.0}) {
                const Spot place = head + Spot{6.2, side * 3.1, -1.5};
                const P2 eye = figure.At(place);
                if (open && figure.Depth(place) > figure.Depth(head) - 2)
                    figure.Add(front, [=](cairo_t* pen) { Oval(pen, eye.x, eye.y, 1.25, 1.6, INK); });
            }
            break;
        }
        case Hat::Turban:
            brim(Hex(0xf4ead6), r * 1.15, -r * 0.5);
            figure.Add(front + 1,
                       [=](cairo_t* pen) { Oval(pen, at.x, at.y - r * 0.75, r * 0.95, r * 0.6, Hex(0xfffaf0)); });
            break;
        case Hat::Shako:
            figure.Add(front, [=, c = unit.cloth](cairo_t* pen) {
                RoundedPath(pen, at.x - r * 0.85, at.y - r * 1.9, r * 1.7, r * 1.6, 3);
                Fill(pen, Lit(c, 0.55));
                Disc(pen, at.x, at.y - r * 1.2, 2.4, GOLD);
            });
            brim(INK, r * 1.0, -r * 0.35);
            break;
        case Hat::Steel:
            cap(Hex(0x6b7458), 0, 1.5), brim(Hex(0x5b634a), r * 1.3, -1.5);
            break;
        case Hat::Beret:
            cap(Hex(0x8c2f2f), 0.35, 2.5);
            break;
        case Hat::Visor:
            cap(Hex(0xe8edf2), -0.2, 2);
            if (figure.FacesViewer())
                figure.Add(front + 2, [=](cairo_t* pen) {
                    const P2 eye = figure.At(head + Spot{r * 0.7, 0, 0});
                    Oval(pen, eye.x, eye.y, r * 0.72, r * 0.34, Hex(0x4fd4f0));
                });
            break;
        case Hat::Crown:
            figure.Add(front, [=](cairo_t* pen) {
                const double y = at.y - r * 0.55;
                cairo_move_to(pen, at.x - r * 0.9, y);
                // Six points alternate between 10 and 5 pixels above the band, which makes three
                // high and three low ones.
                for (int i = 0; i < 6; i++)
                    cairo_line_to(pen, at.x - r * 0.9 + r * 1.8 * (i + 0.5) / 6, y - (i % 2 ? 5 : 10));
                cairo_line_to(pen, at.x + r * 0.9, y);
                cairo_close_path(pen);
                Fill(pen, GOLD);
            });
            break;
    }
}

// `hand` is where the tool is held, and `swing` goes from 0 to 1 and back during an attack. The
// numbers from 3 to 4 bring the tool in front of the hand, which has 2.6.
void AddTool(Figure& figure, const Unit& unit, Spot hand, double swing, bool attacks) {
    // A swung weapon tips forward while striking.
    const double lean = attacks ? swing : 0.15, length = 24;
    // The angle is measured from upright. At rest it is 0.225, about 13 degrees forward; at the
    // height of a strike it is 1.5, about 86 degrees, so the weapon is almost level.
    const Spot tip = hand + Spot{std::sin(lean * 1.5) * length, 0, std::cos(lean * 1.5) * length};
    switch (unit.tool) {
        case Tool::None:
            break;
        case Tool::Hammer:
            // The handle is three quarters of the usual length, and the head lies across its end,
            // from 4 behind to 5 in front.
            figure.Limb(hand, hand + Spot{(tip.forward - hand.forward) * 0.75, 0, (tip.up - hand.up) * 0.75}, 3, WOOD,
                        3);
            figure.Limb({hand.forward + (tip.forward - hand.forward) * 0.75 - 4, hand.right,
                         hand.up + (tip.up - hand.up) * 0.75},
                        {hand.forward + (tip.forward - hand.forward) * 0.75 + 5, hand.right,
                         hand.up + (tip.up - hand.up) * 0.75},
                        6.5, Hex(0x7c8590), 3.5);
            break;
        case Tool::Basket:
            figure.Ball(hand + Spot{2, 0, -3}, 7.5, Hex(0xc99a5a), 3),
                figure.Ball(hand + Spot{2, 0, 1}, 5.5, Hex(0xe2622f), 3.5);
            break;
        case Tool::Sword:
            figure.Limb(hand, tip, 3.6, Hex(0xe4e9ee), 3),
                figure.Limb(hand + Spot{0, -3, 2}, hand + Spot{0, 3, 2}, 3, GOLD, 3.5);
            break;
        case Tool::Staff:
        case Tool::Spear: {
            // A spear or staff is not swung but lowered to about 52 degrees and thrust forward by
            // up to 9 pixels. The hand holds it 18 from the lower end and 30 from the upper one.
            const double thrust = attacks ? swing * 9 : 0, tilt = attacks ? 0.9 : 0.08;
            const Spot up{std::sin(tilt) * 30 + thrust, 0, std::cos(tilt) * 30},
                down{-std::sin(tilt) * 18 + thrust, 0, -std::cos(tilt) * 18};
            figure.Limb(hand + down, hand + up, 2.8, WOOD, 3);
            if (unit.tool == Tool::Staff)
                figure.Ball(hand + up, 5, GOLD, 3.5);
            else
                figure.Limb(hand + up, hand + Spot{up.forward + std::sin(tilt) * 8, 0, up.up + std::cos(tilt) * 8}, 4.2,
                            Hex(0xe4e9ee), 3.5);
            break;
        }
        case Tool::Axe:
            figure.Limb(hand, tip, 3, WOOD, 3);
            figure.Limb(tip + Spot{2, 0, -3}, tip + Spot{7, 0, -6}, 8, STEEL, 3.5);
            break;
        case Tool::Bell: {
            // The bell hangs from the hand and swings from -0.6 to 1.8 in the course of a strike.
            // The clapper has a smaller depth than the bell, so that just the part below the rim
            // shows.
            const double tilt = attacks ? 2.4 * swing - 0.6 : 0.2;
            const auto below = [&](double down) {
                return hand + Spot{std::sin(tilt) * down, 0, -std::cos(tilt) * down};
            };
            figure.Limb(below(-3), below(4), 3, WOOD, 3);
            figure.Limb(below(6), below(12), 9, GOLD, 3.5);
            figure.Ball(below(13), 6.5, GOLD, 3.6);
            figure.Ball(below(18), 2, INK, 3.4);
            break;
        }
        case Tool::Bow: {
            // The bend also goes 8 to the side. Seen from the front, a bend that went forward
            // alone would shrink to a straight line.
            const P2 top = figure.At(hand + Spot{1, 0, 15}), low = figure.At(hand + Spot{1, 0, -15}),
                     bend = figure.At(hand + Spot{11, 8, 0});
            // The string is drawn back from 1 in front of the hand to 7 behind it.
            const P2 string = figure.At(hand + Spot{attacks ? 1 - 8 * swing : 1.0, 0, 0});
            figure.Add(figure.Depth(hand) + 3, [=](cairo_t* pen) {
                cairo_move_to(pen, top.x, top.y);
                cairo_curve_to(pen, bend.x, bend.y - 8, bend.x, bend.y + 8, low.x, low.y);
                Stroke(pen, WOOD, 3.4);
                cairo_move_to(pen, top.x, top.y);
                cairo_line_to(pen, string.x, string.y);
                cairo_line_to(pen, low.x, low.y);
                Stroke(pen, Hex(0xf5efe2), 1.2);
            });
            break;
        }
        // Musket, rifle, bazooka and blaster come here, and so would a new tool without a case of
        // its own.
        default: {  // guns lie across the body and point forward when they fire
            const double rise = attacks ? 0 : 20, kick = attacks ? -4 * swing : 0;
            const double width = unit.tool == Tool::Bazooka ? 7 : unit.tool == Tool::Blaster ? 5 : 3.6;
            const Rgb metal = unit.tool == Tool::Blaster   ? Hex(0xe8edf2)
                              : unit.tool == Tool::Bazooka ? Hex(0x66704e)
                                                           : GUN;
            figure.Limb(hand + Spot{-9 + kick, 0, 3 - rise * 0.4}, hand + Spot{2 + kick, 0, 4}, width + 1,
                        unit.tool == Tool::Musket ? WOOD : metal, 3);
            figure.Limb(hand + Spot{2 + kick, 0, 4}, hand + Spot{19 + kick, 0, 5 + rise}, width, metal, 3.5);
            // The flash shows near the height of the strike, at phases between about 0.35 and
            // 0.65.
            if (attacks && swing > 0.8) figure.Ball(hand + Spot{24, 0, 5}, 6, Hex(0xffd65a), 4);
            break;
        }
    }
}

}  // namespace

void AddHuman(Figure& figure, const Unit& unit, Action action, double phase, Spot seat, bool rides) {
    // One phase is a full turn, so that walking, idling and attacking end where they began. Dying
    // has no pose of its own here and leaves the body standing still.
    const double turn = phase * 2 * M_PI;
    const bool walks = action == Action::Walk && !rides, attacks = action == Action::Attack;
    // A walking body rises twice in a cycle, once for each step, while an idle one breathes slowly
    // up and down once.
    const double bob = walks ? std::abs(std::sin(turn)) * 1.8 : action == Action::Idle ? std::sin(turn) * 0.5 : 0;
    // Rises smoothly from 0 to 1 at phase 0.5 and falls back; at phase 0.25 it is 0.5.
    const double strike = attacks ? 0.5 - 0.5 * std::cos(turn) : 0;
    const Spot hips = seat + Spot{0, 0, 19 + bob}, chest = hips + Spot{attacks ? strike * 2 : 0, 0, 14};

    // -1 is the body's left and 1 its right.
    for (const double side : {-1.0, 1.0}) {
        const double step = walks ? std::sin(turn + (side > 0 ? 0 : M_PI)) : 0;
        // The legs are half a cycle apart. The cosine is positive just while the sine grows, so a
        // foot is lifted on its way forward and stays down on its way back. A rider's feet hang
        // still at the sides of the mount.
        const double lift = walks ? std::max(0.0, std::cos(turn + (side > 0 ? 0 : M_PI))) * 4 : 0;
        const Spot foot = rides ? seat + Spot{4, side * 12, 4} : seat + Spot{step * 9, side * 4.5, 3 + lift};
        figure.Limb(hips + Spot{0, side * 4.2, 0}, foot, 7.2, unit.legs);
        figure.Limb(foot + Spot{-0.5, 0, -1}, foot + Spot{3.5, 0, -1}, 5.6, LEATHER, 0.5);
    }
    // The added depth of 2 lets the cloth cover the tops of the legs.
    figure.Limb(hips + Spot{0, 0, -1}, chest, 18, unit.cloth, 2);
    const P2 belt = figure.At(hips + Spot{0, 0, 1});
    figure.Add(figure.Depth(hips) + 2.5, [=](cairo_t* pen) {
        cairo_move_to(pen, belt.x - 8, belt.y);
        cairo_curve_to(pen, belt.x - 4, belt.y + 2.5, belt.x + 4, belt.y + 2.5, belt.x + 8, belt.y);
        Stroke(pen, Fade(LEATHER, 0.85), 3);
    });

    for (const double side : {-1.0, 1.0}) {
        // Each arm swings against the leg on its own side.
        const double swing = walks ? -std::sin(turn + (side > 0 ? 0 : M_PI)) * 8 : 0;
        // The right hand holds the tool and the left one the shield; a hand that holds something
        // stays in front of the chest.
        const bool holds = side > 0 ? unit.tool != Tool::None : unit.shield;
        Spot hand = chest + Spot{holds ? 7 + (attacks && side > 0 ? strike * 7 : 0) : swing, side * 11.5,
                                 holds ? -9 + (attacks && side > 0 ? strike * 7 : 0) : -14};
        // With a shield the right hand salutes, without one the left. The phase raises it steadily
        // and does not bring it back: a hand that holds something goes from 9 below the chest to
        // 15 above it, the height of the head. This has to come before the arm and tool are added,
        // so that they follow.
        if (action == Action::Salute && (side > 0) == unit.shield)  // to the forehead, with the weapon if there is one
            hand = hand + Spot{(chest.forward + 9 - hand.forward) * phase, -side * 4 * phase, 24 * phase};
        // The small share of `side` settles which arm is in front when the figure faces straight
        // to or from the viewer and both have the same depth.
        figure.Limb(chest + Spot{0, side * 9, -1}, hand, 6, Lit(unit.cloth, 0.93), side * 0.1 + 2.2);
        figure.Ball(hand, 3.4, unit.skin, 2.6);
        if (side > 0) AddTool(figure, unit, hand, strike, attacks);
        if (side < 0 && unit.shield) {
            const P2 at = figure.At(hand + Spot{3, -2, 0});
            figure.Add(figure.Depth(hand) + 5, [=, c = unit.cloth](cairo_t* pen) {
                Oval(pen, at.x, at.y, 10, 12, Lit(GOLD, 0.85));
                Oval(pen, at.x, at.y, 7.8, 9.8, Lit(c, 0.9));
                Disc(pen, at.x, at.y, 3, GOLD);
            });
        }
    }

    constexpr double HEAD = 10;
    const Spot head = chest + Spot{1, 0, 15};
    figure.Ball(head, HEAD, unit.skin, 4);
    // Visor and hood cover the whole head, so hair would only stick out.
    if (unit.hat != Hat::Visor && unit.hat != Hat::Hood) {
        const P2 at = figure.At(head), back = figure.At(head + Spot{-4.2, 0, 2.5});
        figure.Add(figure.Depth(head) + 4.5, [=, c = unit.hair](cairo_t* pen) {  // hair: the head without the face
            cairo_save(pen);
            // A path left over from an earlier part would otherwise become part of the clip.
            cairo_new_path(pen);
            cairo_arc(pen, at.x, at.y, HEAD + 0.8, 0, 2 * M_PI);
            cairo_clip(pen);
            // The disc is shifted towards the back of the head, and the clip cuts off what goes
            // beyond it. Seen from the front its middle is about 9.5 above that of the head, which
            // leaves the lower half bare; seen from behind it is about 4 above and covers much
            // more.
            Disc(pen, back.x + (back.x - at.x) * 0.9, back.y - 3.5 + (back.y - at.y) * 0.3, HEAD * 0.98, c);
            // Restoring is what removes the clip; without it the parts drawn later would be cut to
            // the head.
            cairo_restore(pen);
        });
    }
    if (figure.FacesViewer())
        for (const double side : {-1.0, 1.0}) {
            const Spot eye = head + Spot{6.2, side * 3.3, -1};
            const P2 at = figure.At(eye);
            // Hides the eye on the far side. In profile the eyes are 3.3 nearer and 3.3 farther
            // than the head, so one is left; turned halfway to the viewer, both pass the test.
            if (figure.Depth(eye) > figure.Depth(head) - 2)
                figure.Add(figure.Depth(head) + 5, [=](cairo_t* pen) { Oval(pen, at.x, at.y, 1.25, 1.6, INK); });
        }
    if (figure.FacesViewer() && unit.hat != Hat::Visor) {
        const P2 at = figure.At(head + Spot{6.4, 0, -4});
        figure.Add(figure.Depth(head) + 5, [=, c = Lit(unit.skin, 0.45)](cairo_t* pen) {
            // Without a new path, cairo would join the arc to an earlier point by a line.
            cairo_new_path(pen);
            // This is the lower part of a circle, as y points down, and so makes a smile.
            cairo_arc(pen, at.x, at.y - 1, 2, 0.5, M_PI - 0.5);
            Stroke(pen, c, 0.9);
        });
    }
    AddHat(figure, unit, head, HEAD);
}

}  // namespace databuilder
