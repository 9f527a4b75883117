"""What the speakers say when a feature or a building first matters: by rail id, a text for each step.

A tuple adds the tags with which the rail ends.
"""
# The game asks for these, too, but their windows say it all: rail ids, and the tags with which they end.
SILENT = {
    "battle_prep_ftue": "battle_prep_ftue_finished",
} | dict.fromkeys((
    "advancement_rewards", "mystery_box", "offerwall", "offerwall_crownPurchaseWin", "promo_win", "refer_a_friend_friend",
    "refer_a_friend_referrer", "retrain_win_video_ad", "sale_ftue", "sale_win_ftue", "show_me", "victory_chest", "video_ads",
    "video_ads_stage2", "finish_for_free_granary_1", "finish_for_free_granary_2", "finish_for_free_market_1",
    "finish_for_free_market_2"), "")
# fmt: off
COUNSELOR = {
    # The city
    "road": ["Connect buildings to the town hall with roads, and they pay you a toll.|Verbinde Gebäude über Straßen mit dem Rathaus, dann zahlen sie dir Zoll.|Une los edificios al ayuntamiento con caminos y te pagarán peaje."],
    "road_network_health_bonus": ["Roads make our town hall sturdier, too.|Straßen machen auch unser Rathaus stabiler.|Los caminos también hacen más resistente nuestro ayuntamiento."],
    "gold_cap": ["Our gold has nowhere to go! Build or upgrade a market.|Wir haben keinen Platz mehr für Gold! Baue einen Markt oder verbessere ihn.|¡No cabe más oro! Construye o mejora un mercado."],
    "food_cap": ["Our stores are full of food! Build or upgrade a mill.|Unsere Speicher sind voll! Baue eine Mühle oder verbessere sie.|¡No cabe más comida! Construye o mejora un molino."],
    "map_editor": ["Moving a lot? The layout editor lets you plan the whole city at once.|Viel zu verschieben? Im Editor planst du die ganze Stadt auf einmal.|¿Mucho que mover? Con el editor planeas toda la ciudad a la vez."],
    "wonderbase": ["A wonder! It is built in stages, so tap it again to go on.|Ein Wunder! Es entsteht in Etappen: Tippe es wieder an, um weiterzubauen.|¡Una maravilla! Se construye por etapas: tócala de nuevo para seguir."],
    "revolution_button": ["Want another nation? The town hall can start a revolution.|Lust auf eine andere Nation? Im Rathaus kannst du eine Revolution ausrufen.|¿Quieres otra nación? En el ayuntamiento puedes iniciar una revolución."],
    "emissary_iron": ["Our people have a name now, and others hear of it. Visitors will come!|Unser Volk hat jetzt einen Namen, und er spricht sich herum. Bald kommt Besuch!|Nuestro pueblo ya tiene nombre, y se corre la voz. ¡Vendrán visitas!"],
    "advisor": ["Not sure what comes next? Ask me with the question mark.|Du weißt nicht weiter? Frag mich über das Fragezeichen.|¿No sabes qué hacer? Pregúntame con el signo de interrogación."],
    "timed_quest": ["A goal with a clock! Finish it in time, and you earn crowns.|Ein Ziel auf Zeit! Schaffst du es rechtzeitig, gibt es Kronen.|¡Un objetivo con reloj! Cúmplelo a tiempo y ganarás coronas."],
    # Buildings that introduce themselves
    "temple": ["The temple makes hunting and gathering pay more.|Mit dem Tempel bringen Jagen und Sammeln mehr ein.|El templo hace que cazar y recolectar rinda más.",
               "Trade goods buy blessings here, which help in battle.|Für Handelswaren gibt es hier Segen, die im Kampf helfen.|Aquí cambias mercancías por bendiciones que ayudan en combate."],
    "library": ["In the library our scholars research technologies. Each one helps for good.|In der Bibliothek erforschen wir Technologien. Jede hilft für immer.|En la biblioteca investigamos tecnologías. Cada una ayuda para siempre."],
    "library_second_slot": ["For crowns, the library researches two things at once.|Für Kronen erforscht die Bibliothek zwei Dinge zugleich.|Por coronas, la biblioteca investiga dos cosas a la vez."],
    "university": ["Great minds teach at the university. Their skills strengthen the whole city.|An der Universität lehren große Geister. Ihr Wissen stärkt die ganze Stadt.|En la universidad enseñan grandes mentes. Su saber fortalece toda la ciudad."],
    "embassy": ["At the embassy we win other peoples as friends. They send troops and favors.|In der Botschaft gewinnen wir andere Völker als Freunde. Sie schicken Truppen und Hilfe.|En la embajada ganamos la amistad de otros pueblos. Envían tropas y favores."],
    "expedition_generals": ["A general who sails along brings home more, but can't fight meanwhile.|Ein General an Bord bringt mehr heim, kann aber so lange nicht kämpfen.|Un general a bordo trae más, pero mientras tanto no puede luchar."],
    "expedition": ["Send ships on expeditions from the dock. They come home with treasure.|Schicke vom Hafen Schiffe auf Expeditionen. Sie kehren mit Schätzen heim.|Envía barcos de expedición desde el puerto. Volverán con tesoros."],
    "traveling_merchant": ["A traveling merchant! He trades rare goods, but won't stay long.|Ein fahrender Händler! Er tauscht seltene Waren, bleibt aber nicht lange.|¡Un mercader ambulante! Trae rarezas, pero no se quedará mucho."],
    "traveling_merchant_rubies": ["This merchant takes rubies, too. We find them in alliance wars.|Dieser Händler nimmt auch Rubine. Die gibt es in Allianzkriegen.|Este mercader también acepta rubíes. Se ganan en guerras de alianzas."],
    "vip_intro": ["Buying crowns raises your VIP level. Each level brings a lasting bonus.|Gekaufte Kronen erhöhen deine VIP-Stufe. Jede Stufe bringt dauerhaft etwas.|Comprar coronas sube tu nivel VIP. Cada nivel da algo para siempre."],
    "archive_upgrade_manuals": ("upgrade_manual_ftue_finished", ["Manuals finish an upgrade at once. You'll find them in the archive.|Handbücher schließen eine Verbesserung sofort ab. Du findest sie im Archiv.|Los manuales terminan una mejora al instante. Están en el archivo."]),
    "coalition_prices_updated": ["The coalitions have new prices. Have a look in the embassy.|Die Koalitionen haben neue Preise. Schau in der Botschaft vorbei.|Las coaliciones tienen precios nuevos. Pasa por la embajada."],
    # The museum; its first artifacts are in museum_guide.py
    "Museum": ["A museum! Once it stands, the fragments that we find become artifacts.|Ein Museum! Sobald es steht, werden aus unseren Bruchstücken Artefakte.|¡Un museo! Cuando esté listo, los fragmentos que hallemos serán artefactos."],
    "Museum_Benefits": ["Only exhibited artifacts count. Here you see what they add up to.|Nur ausgestellte Artefakte zählen. Hier siehst du, was sie zusammen bringen.|Solo cuentan los artefactos expuestos. Aquí ves lo que suman."],
    "Museum_ArtifactUpgrade": ["Restored! The new star has opened another bonus.|Restauriert! Der neue Stern hat einen weiteren Bonus geöffnet.|¡Restaurado! La nueva estrella abrió otra bonificación."],
    "Museum_Re_Roll": ["Don't like a bonus? Roll it again.|Ein Bonus gefällt dir nicht? Würfle ihn neu.|¿No te gusta una bonificación? Vuelve a sortearla."],
    "Artifact_Upgrade": ("Artifact_Upgrade_ftue_finished", ["Each star of quality opens another bonus.|Jeder Qualitätsstern öffnet einen weiteren Bonus.|Cada estrella de calidad abre otra bonificación."]),
    "Artifact_UpgradeMaterials": ["Restoring takes materials. Museum chests hold them.|Restaurieren braucht Material. Museumstruhen enthalten es.|Restaurar requiere materiales. Los cofres del museo los traen."],
    "Artifact_LevelUp": ("Artifact_LevelUp_ftue_finished", ["Blueprints make a bonus stronger.|Mit Bauplänen machst du einen Bonus stärker.|Los planos refuerzan una bonificación."]),
    "Artifact_Break": ["Pick the artifacts you don't need, and turn them into fragments and blueprints.|Wähle Artefakte, die du nicht brauchst, und mach Bruchstücke und Baupläne daraus.|Elige los artefactos que no necesites y conviértelos en fragmentos y planos."],
    "Artifact_BreakSingle": ["Careful: an artifact that is broken down is gone for good.|Vorsicht: Ein zerlegtes Artefakt ist für immer weg.|Cuidado: un artefacto desmontado se pierde para siempre."],
    "WW_Shortcut_Attention": ["This shortcut leads to your war exhibits.|Diese Abkürzung führt zu deinen Kriegsexponaten.|Este atajo lleva a tus piezas de guerra."],
    "WW_Wing_Attention": ["The museum has a new wing. Come and see!|Das Museum hat einen neuen Flügel. Sieh ihn dir an!|El museo tiene un ala nueva. ¡Ven a verla!"],
    "WW_Wing_Intro": ["Artifacts in this wing work in alliance wars.|Artefakte in diesem Flügel wirken in Allianzkriegen.|Los artefactos de esta ala actúan en las guerras de alianzas."],
    # Alliances and friends
    "alliance_gate": ["Through the alliance gate, allies send you troops.|Durch das Allianztor schicken dir Verbündete Truppen.|Por la puerta aliada, tus aliados te envían tropas."],
    "alliance_gate_no_friends": ["It's quiet at the gate. Join an alliance to find friends.|Am Tor ist es still. Tritt einer Allianz bei, um Freunde zu finden.|La puerta está tranquila. Únete a una alianza para hacer amigos."],
    "alliance_gate_rubies": ["Helping your alliance earns rubies.|Wer seiner Allianz hilft, verdient Rubine.|Ayudar a tu alianza da rubíes."],
    "chat": ["Welcome to your alliance! Say hello in the chat.|Willkommen in deiner Allianz! Sag im Chat Hallo.|¡Te damos la bienvenida a tu alianza! Saluda en el chat."],
    "alliance_leader": ["A leader can promote members, who then help to lead.|Ein Anführer kann Mitglieder befördern, die dann beim Führen helfen.|Un líder puede ascender a miembros, que luego ayudan a dirigir."],
    "alliance_perks": ["As your alliance grows, all members get perks.|Wächst deine Allianz, bekommen alle Mitglieder Vorteile.|Cuando tu alianza crece, todos reciben ventajas."],
    "alliance_laws": ("alliance_law_ftue_finished", ["Contribute to laws. Once passed, they help every member.|Trage zu Gesetzen bei. Sind sie beschlossen, helfen sie allen.|Contribuye a las leyes. Una vez aprobadas, ayudan a todos."]),
    # Events and offers
    "event_system": ["An event has begun! Reach its goals to win rewards.|Ein Event hat begonnen! Erreiche seine Ziele und gewinne Belohnungen.|¡Ha empezado un evento! Cumple sus objetivos y gana recompensas."],
    "new_event_system": ["Goals earn points, and points open the rewards along the track.|Ziele bringen Punkte, und Punkte öffnen die Belohnungen auf der Leiste.|Los objetivos dan puntos, y los puntos abren las recompensas."],
    "new_event_system_countdown": ["The next event starts soon. Get your army ready!|Das nächste Event beginnt bald. Mach deine Armee bereit!|El próximo evento empieza pronto. ¡Prepara tu ejército!"],
    "new_event_system_summary": ["The event is over. See how you did, and claim what you have won.|Das Event ist vorbei. Sieh dir an, wie du abgeschnitten hast, und hol dir deine Belohnungen.|El evento ha terminado. Mira cómo te fue y recoge tus recompensas."],
    "new_event_pass_purchase": ["Your pass opens the second row of rewards.|Dein Pass öffnet die zweite Reihe der Belohnungen.|Tu pase abre la segunda fila de recompensas."],
    "ghost_rp_bar": ("ghost_rp_bar_ftue_finished", ["The pale bar shows how far you would be with the pass.|Der blasse Balken zeigt, wie weit du mit dem Pass wärst.|La barra pálida muestra hasta dónde llegarías con el pase."]),
    "CrownPass_Intro": ("crown_pass_intro_ftue_finished", ["The crown dock is open! Tap it to see which ships would bring you treasure.|Der Kronenkai ist eröffnet! Tippe ihn an und sieh, welche Schiffe dir Schätze brächten.|¡El muelle real está abierto! Tócalo y mira qué barcos te traerían tesoros."]),
    "CrownPass_FirstPurchase": ("crown_pass_purchase_ftue_finished", ["From now on a ship brings you treasure every day.|Ab jetzt bringt dir jeden Tag ein Schiff Schätze.|Desde ahora un barco te traerá tesoros cada día."]),
    "TreasurePass_Update": ("treasure_pass_update_ftue_finished", ["There are new treasure passes at the dock.|Am Kai gibt es neue Schatzpässe.|Hay nuevos pases del tesoro en el muelle."]),
    "sale_purchase_ftue": ("show_step_up_sale", ["It is yours! Goods from sales wait in your inventory.|Es gehört dir! Waren aus Angeboten warten in deinem Inventar.|¡Es tuyo! Lo que compras en ofertas espera en tu inventario."]),
    "age_up_deal_purchase_ftue": ["Your gifts for the new age are in the inventory.|Deine Gaben zum neuen Zeitalter liegen im Inventar.|Tus regalos de la nueva edad están en el inventario."],
    "industrial_blessing": ["A gift for the new age! This blessing makes our barracks troops strike harder for a week.|Ein Geschenk zum neuen Zeitalter! Dieser Segen lässt unsere Kasernentruppen eine Woche lang härter zuschlagen.|¡Un regalo por la nueva edad! Esta bendición hace que nuestras tropas de cuartel golpeen más fuerte una semana."],
    "charge_up_event": ["Each purchase for money charges this chest. Once it is full, it opens for a few crowns.|Jeder Kauf mit Geld lädt diese Truhe auf. Ist sie voll, öffnet sie sich für ein paar Kronen.|Cada compra con dinero carga este cofre. Cuando esté lleno, se abrirá por unas pocas coronas."],
    "charge_up_frequency_cooldown": ["Only one purchase in a while counts here. Come back when the clock has run out.|Hier zählt nur ab und zu ein Kauf. Komm wieder, wenn die Uhr abgelaufen ist.|Aquí solo cuenta una compra cada cierto tiempo. Vuelve cuando se agote el reloj."],
}

MARSHAL = {
    "wall": ["Walls slow attackers down. Ring what matters most.|Mauern halten Angreifer auf. Umschließe, was dir am wichtigsten ist.|Las murallas frenan a los atacantes. Rodea lo más importante."],
    "peace_treaty": ["Other rulers have noticed us. A peace treaty keeps them off for now.|Andere Herrscher haben uns bemerkt. Ein Friedensvertrag hält sie vorerst fern.|Otros gobernantes se han fijado en nosotros. Un tratado de paz los frena por ahora.",
                     "If you attack a player, the treaty ends.|Greifst du einen Spieler an, endet der Vertrag.|Si atacas a un jugador, el tratado termina."],
    "defense_log": ["We were attacked! Watch the replay in the reports, under “Defense”, then take revenge.|Wir wurden angegriffen! Sieh dir in den Berichten unter „Verteidigung“ die Wiederholung an und räche dich.|¡Nos han atacado! Mira la repetición en los informes, en «Defensa», y véngate."],
    "trap_rearm": ["This trap has been sprung. Rearm it before the next attack.|Diese Falle wurde ausgelöst. Mach sie vor dem nächsten Angriff wieder scharf.|Esta trampa ya saltó. Ármala de nuevo antes del próximo ataque."],
    "armory": ["In the armory we make our troops stronger, one kind at a time.|In der Waffenkammer stärken wir unsere Truppen, eine Art nach der anderen.|En la armería reforzamos nuestras tropas, un tipo cada vez."],
    "blacksmith_second_slot": ["For crowns, the armory works on two things at once.|Für Kronen arbeitet die Waffenkammer an zwei Dingen zugleich.|Por coronas, la armería trabaja en dos cosas a la vez."],
    "upgrade_your_army": ["Our troops are falling behind. Upgrade them in the armory.|Unsere Truppen fallen zurück. Verbessere sie in der Waffenkammer.|Nuestras tropas se quedan atrás. Mejóralas en la armería."],
    "mercenary_camp": ["Mercenaries fight for trade goods, and need no room in our camps.|Söldner kämpfen für Handelswaren und brauchen keinen Platz in unseren Lagern.|Los mercenarios luchan por mercancías y no ocupan nuestros campamentos."],
    "castle": ["The castle houses our generals. They lead attacks and guard the city.|In der Burg wohnen unsere Generäle. Sie führen Angriffe und schützen die Stadt.|El castillo aloja a nuestros generales. Lideran ataques y guardan la ciudad."],
    "general_skill": ["Our generals have learned a skill. Tap them in battle to use it.|Unsere Generäle haben eine Fähigkeit gelernt. Tippe sie im Kampf an.|Nuestros generales tienen una habilidad. Tócalos en combate para usarla."],
    "war_academy": ["Prepare tactics here. One at the right moment can turn a battle.|Bereite hier Taktiken vor. Eine im rechten Moment wendet die Schlacht.|Prepara tácticas aquí. Una a tiempo puede decidir la batalla."],
    "tactic_space": ["Some tactics take more room than others. Choose well.|Manche Taktiken brauchen mehr Platz als andere. Wähle klug.|Algunas tácticas ocupan más que otras. Elige bien."],
    "retrain_army_button": ["You have lost troops. The button “Retrain” brings them all back.|Du hast Truppen verloren. Der Knopf „Auffüllen“ bringt sie alle zurück.|Has perdido tropas. El botón «Reponer» las trae todas de vuelta."],
    "victory_chest_claim": ["The victory chest is full. Open it!|Die Siegestruhe ist voll. Öffne sie!|El cofre de victoria está lleno. ¡Ábrelo!"],
    "mongol_invasion": ("mongol_invasion_ftue_finished", ["Invaders! Beat their camps while the event lasts.|Eindringlinge! Besiege ihre Lager, solange das Event läuft.|¡Invasores! Derrota sus campamentos mientras dure el evento."]),
    "league_boat_ftue": ("league_boat_ftue", ["A boat from your league! The more medals we hold, the richer its cargo.|Ein Boot deiner Liga! Je mehr Medaillen wir haben, desto reicher die Fracht.|¡Un barco de tu liga! Cuantas más medallas, más rica su carga."]),
}

IN_WAR = {
    "command_post": ("command_post_ftue_finished", ["From the command post our alliance goes to war.|Vom Kommandoposten zieht unsere Allianz in den Krieg.|Desde el puesto de mando nuestra alianza va a la guerra."]),
    "command_post_war_loot": ["Our war loot waits in the command post. Collect it!|Unsere Kriegsbeute wartet im Kommandoposten. Hol sie ab!|El botín de guerra espera en el puesto de mando. ¡Recógelo!"],
    "command_post_war_loot_rubies": ["The war has brought us rubies, too.|Der Krieg hat uns auch Rubine gebracht.|La guerra también nos ha traído rubíes."],
    "command_post_storage_warning": ["The command post is full. Empty it, or loot will be lost.|Der Kommandoposten ist voll. Leere ihn, sonst geht Beute verloren.|El puesto de mando está lleno. Vacíalo o perderás botín."],
    "world_war_member_select": ["Choose who fights in this war.|Wähle, wer in diesem Krieg kämpft.|Elige quién lucha en esta guerra."],
    "world_war_chest_intro": ["The war chest moves to the alliance that leads. Pull it to our side!|Die Kriegstruhe wandert zur führenden Allianz. Holen wir sie zu uns!|El cofre de guerra va hacia la alianza que lidera. ¡Traigámoslo a nuestro lado!"],
    "glory": ["Alliances are ranked by glory. They win it in wars against others.|Allianzen werden nach Ruhm geordnet. Sie gewinnen ihn in Kriegen gegen andere.|Las alianzas se ordenan por su gloria. La ganan en guerras contra otras."],
    "glory_ww_hud": ["A victory in war brings our alliance glory, a defeat costs some. Here you see how much.|Ein Sieg im Krieg bringt unserer Allianz Ruhm, eine Niederlage kostet welchen. Hier siehst du, wie viel.|Ganar la guerra da gloria a nuestra alianza, y perderla la quita. Aquí ves cuánta."],
    "glory_ww_results": ["The war has changed our alliance's glory. The best alliances are on the leaderboard.|Der Krieg hat den Ruhm unserer Allianz verändert. Die besten Allianzen stehen in der Rangliste.|La guerra ha cambiado la gloria de nuestra alianza. Las mejores están en la clasificación."],
    "world_war_victory_loot": ["Victory! The loot is on its way to your command post.|Sieg! Die Beute ist auf dem Weg zu deinem Kommandoposten.|¡Victoria! El botín va camino de tu puesto de mando."],
    "spy_skill": ["Our spies are ready. Send one to an enemy base.|Unsere Spione sind bereit. Schicke einen in eine feindliche Basis.|Nuestros espías están listos. Envía uno a una base enemiga."],
    "spy_win": ["A spy's report shows what the enemy has hidden.|Der Bericht eines Spions zeigt, was der Feind versteckt.|El informe de un espía muestra lo que esconde el enemigo."],
}
# fmt: on
