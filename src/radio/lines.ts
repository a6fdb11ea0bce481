export type RadioSpeaker = "ROVAN" | "RESCUE RADIO" | "WOBBIN" | "GOD" | "OSKID";

export interface RadioLine {
  speaker: RadioSpeaker;
  voice: string; // the speech model's voice that spoke its take
  line: string; // the caption
  spokenText?: string; // the performed words, where the caption spells them otherwise
  reply?: string; // Rovan's answer, inside the same recording
  cooldown: number; // seconds between two sayings in one run
  urgent: boolean;
}

type LineExtras = Partial<Pick<RadioLine, "spokenText" | "reply" | "urgent">>;

function castAs(speaker: RadioSpeaker, voice: string) {
  return (cooldown: number, line: string, extras?: LineExtras): RadioLine => ({
    speaker,
    voice,
    line,
    cooldown,
    urgent: false,
    ...extras,
  });
}

const rovan = castAs("ROVAN", "am_michael");
const radio = castAs("RESCUE RADIO", "af_heart");
const wobbin = castAs("WOBBIN", "am_puck");
const god = castAs("GOD", "bm_lewis");
const oskid = castAs("OSKID", "am_fenrir");

/** Every line. A new or changed text needs a new take first, or the old words are recorded: tools/assets/audio.md. */
export const radioLines = {
  // The opening, and the hero in danger
  "rescue-ready": radio(180, "Rovan, this is rescue radio. Let's bring our people home."),
  "low-health": radio(65, "Rovan, you're hurt. Find a med kit. Stay with me.", { urgent: true }),
  "armor-low": radio(75, "Your ride's coming apart, Rovan. Get ready to jump.", { urgent: true }),
  "divine-rescue": god(0, "I've got you, Rovan.", { urgent: true }),

  // First sightings and arrivals
  "charge-warning": radio(90, "Skarn on the street. Let it line up, then step aside.", { urgent: true }),
  "armored-warning": radio(120, "That one carries a shield, Rovan. Get around behind it.", { urgent: true }),
  "boss-warning": radio(100, "The Cycler hits like a truck, Rovan. Stay out from under those fists.", {
    urgent: true,
  }),
  "boss-cycler": rovan(65, "So you're the big Cycler. You're standing in my road.", { urgent: true }),
  "cycler-call": rovan(65, "Hey, Cycler! Over here! Pick on me."),
  "warden-warning": radio(100, "That's the Warden. The whole horde moves when he does. Watch your flanks.", {
    urgent: true,
  }),
  "warden-jacked": rovan(65, "Look at the size of him. What does he lift, buses?"),
  "warden-entourage": rovan(65, "All that muscle, and he still brings bodyguards."),
  "oskid-warning": radio(180, "Rovan, watch his feet. That one kicks.", { urgent: true }),
  "shelf-kick": oskid(0, "Shelf kick!", { urgent: true }),
  "oskid-reply": rovan(55, "What has Oskid got against shelves?"),
  "oskid-return": rovan(60, "Oskid again. Somebody hide the furniture."),

  // Quips
  "grumbalo-quip": rovan(65, "The Simcoe Grum-bah-lo never learn.", { spokenText: "The Simcoe Grumbalo never learn." }),
  "dorno-quip": rovan(65, "One Dorno Pretzel. Extra crunchy."),
  "sniveler-quip": rovan(55, "Inside voice, Zumbi."),
  "skarn-quip": rovan(55, "All engine, Skarn. No brakes."),
  "alley-quip": rovan(65, "A dark alley. What could possibly go wrong?"),
  "doorway-quip": rovan(60, "Next time, knock."),
  caralho: rovan(65, "Caralho!"),

  // Crowd chatter
  horde: rovan(55, "Damn these zombies. They just keep coming."),
  "horde-company": rovan(60, "I said I wanted company. I should have been specific."),
  "traffic-quip": rovan(60, "End of the world, and there's still a rush hour."),
  "hobby-quip": rovan(55, "I could have taken up fishing."),
  "crowd-coffee": rovan(60, "All this, and I haven't had my coffee."),
  "crowd-appointment": rovan(60, "Do any of you have an appointment?"),
  "crowd-manners": rovan(60, "One at a time! There's a line."),
  simcoe: rovan(65, "Get to Simcoe for safety. That's still the plan."),
  "keep-fighting": rovan(65, "Keep fighting. Nobody gets left behind."),

  // Rides
  "blessed-ride": rovan(65, "Two wheels and a prayer. Let's ride."),
  "exo-entry": rovan(60, "Steel arms, steel legs. Now I'm the big one."),
  "caddy-entry": rovan(60, "Big, slow and beautiful. Make way."),
  "r8-entry": rovan(55, "An R8. I'll try to bring it back clean.", {
    spokenText: "An are eight. I'll try to bring it back clean.",
  }),
  "mustang-entry": rovan(55, "Easy, pony. All right, now run."),
  "vette-entry": rovan(60, "Low, loud, and not mine. Perfect."),
  "car-entry": rovan(65, "Keys in it, and half a tank. That'll do."),

  // Weapons and air support
  "five-speed": rovan(50, "Five-speed. Let's go through the gears.", {
    spokenText: "Five speed. Let's go through the gears.",
  }),
  "full-detransition": rovan(50, "Fifth gear! Clear the street!", { urgent: true }),
  "vobb-blade": rovan(50, "Out of plasma. Good thing Vobb built in a blade."),
  support: radio(50, "Gunship inbound, Rovan. We'll cover you.", {
    urgent: true,
    reply: "That's what I needed. Cover me!",
  }),
  airstrike: radio(50, "Air strike on the way. Heads down, Rovan.", { urgent: true, reply: "Light up the street!" }),

  // The relay
  "relay-available": radio(0, "There's a dead relay near you, Rovan. Wake it up, and I can send you a gunship."),
  "relay-started": radio(0, "The relay is linking. Stay in the ring, and keep it clear."),
  "relay-complete": radio(0, "There you are, loud and clear."),

  // Rescues
  "survivor-found": radio(0, "Someone's alive out there, Rovan. Look for the orange marker, and go in on foot."),
  "survivor-following": radio(0, "They're with you now. Keep them close, and get them to safety."),
  "survivor-wait": radio(90, "Slow down, Rovan. Someone's falling behind.", { urgent: true }),
  "survivor-cover": rovan(60, "Stay behind me. Nothing gets past."),
  "survivor-safe": radio(0, "That's one more home tonight, Rovan."),
  "survivor-thanks": rovan(60, "Get some rest. You did the brave part."),
  "family-together": rovan(60, "Stay together, you two. We all go, or nobody does."),
  "family-safe": radio(60, "They're both safe, Rovan. Well done.", { reply: "Together. That's how it should be." }),
  "convoy-moving": rovan(60, "Wheels rolling! Stay on my tail. I'll make the road."),
  "convoy-safe": radio(60, "The convoy's through. Every seat is full.", { reply: "Good. Send it back for more." }),

  // The brothers
  "brother-marrek-found": rovan(55, "Marrek! Of course you stayed with the crew. Come on, brother."),
  "brother-marrek-workshop": radio(
    0,
    "Marrek has started the repair. He says to keep them off him, and don't touch his tools.",
  ),
  "brother-marrek-keeper": rovan(55, "The spare armor held. Thank you, Marrek."),
  "brother-marrek-engine": rovan(55, "Listen to that engine. That's my brother's work."),
  "brother-marrek-return": rovan(55, "That's Marrek at the wheel! Who taught you to drive?"),
  "brother-family-wait": radio(0, "He won't leave without the other one, Rovan. You know how that is. Go and get him."),
  "brother-family-work": rovan(55, "Corrick, watch the road. Dakko, watch Corrick. I've got the rest."),
  "brother-family-home": rovan(55, "Corrick and Dakko, home. Save me a seat at the table."),
  "brother-corrick-return": rovan(55, "That's Corrick's grid. He never could leave a wire alone."),
  "brother-dakko-return": rovan(55, "I know, Dakko. Keep pressure on it. Thanks, brother."),
  "brother-lab-enter": radio(
    0,
    "Both your brothers are in there, Rovan. Help Corrick with the power, then find Dakko upstairs.",
  ),
  "brother-lab-power": rovan(55, "Lights on. Nice work, Corrick. Dakko, I'm coming up."),
  "brother-lab-roof": rovan(55, "I'll cover you from the roof. Cross together, and don't look back."),
  "brother-lab-clear": radio(0, "They're across, both of them. Breathe, Rovan. Then get back to the lab console."),

  // Wobbin
  "wobbin-chirp": wobbin(20, "[Questioning chirps. Signal untranslated.]", { spokenText: "" }),
  "wobbin-stack": wobbin(30, "Stack hands.", { spokenText: "Stack. Hands." }),
  "wobbin-maker": wobbin(50, "[Decoded] He made me. Before the infection.", {
    spokenText: "He made me. Before the infection.",
  }),
  "wobbin-save": wobbin(55, "[Decoded] He is still in there. Help me bring him home.", {
    spokenText: "He is still in there. Help me bring him home.",
  }),
  "wobbin-cover": wobbin(35, "[Decoded] You look ahead. I look behind.", {
    spokenText: "You look ahead. I look behind.",
  }),
  "wobbin-meeting": radio(65, "Breathe, Rovan. That little robot is friendly.", {
    reply: "Wobbin, is it? Stay close, little guy.",
  }),
  "wobbin-radio-signal": radio(180, "Those chirps have a pattern, Rovan. Stay near Wobbin, and I'll keep listening."),
  "wobbin-radio-stack": radio(
    0,
    'First phrase decoded. He\'s saying, "Stack hands." There is more hidden in his signal.',
    { spokenText: "First phrase decoded. He's saying, stack hands. There is more hidden in his signal." },
  ),
  "wobbin-radio-maker": radio(
    0,
    "The Warden built Wobbin before the infection, to immortalize his little dog of the same name. The robot still recognizes his creator.",
  ),
  "wobbin-radio-save": radio(0, "Wobbin wants to bring the Warden back. His search for a cure is not over."),
  "wobbin-rovan-ask-cover": rovan(55, "Wobbin, cover me!"),
  "wobbin-rovan-ask-marrek": rovan(55, "Wobbin, stay with Marrek. Look after my brother."),
  "wobbin-rovan-ask-supplies": rovan(55, "I'm running low, Wobbin. Go fetch."),
  "wobbin-rovan-spark": rovan(60, "Small dog. Big spark."),
  "wobbin-rovan-backup": rovan(60, "There's my backup. Good to have you, Wobbin."),
  "wobbin-rovan-thanks": rovan(60, "Stack hands, little buddy. Good dog."),
  "wobbin-rovan-promise": rovan(65, "We'll bring him home, Wobbin. That's a promise."),

  // The Warden's research and his cure
  "archive-found": radio(60, "The Warden left his research in this district, Rovan. I've marked the case.", {
    reply: "Let's see who he used to be.",
  }),
  "archive-carried": radio(0, "That's the Warden's own research, Rovan. Keep it safe. I need every page."),
  "archive-decoded": radio(
    60,
    "Notes decoded. The Warden was working on a treatment, Rovan. The trial is in Blackwater.",
    {
      reply: "He was trying to stop it. We'll finish the job.",
    },
  ),
  "treatment-ready": radio(60, "The treatment is ready. It won't cure the Warden, but it will calm him down.", {
    reply: "Then I'll get close enough to use it.",
  }),
  "warden-safe": radio(60, "The Warden is with the medics, Rovan. Still infected, but alive.", {
    reply: "Alive is a good start, Wobbin.",
  }),
  "cure-ready": radio(60, "The medics need one last signal from Wobbin. Get to the medical relay, and power it up.", {
    reply: "One more walk, little buddy. This one's for him.",
  }),
  "cure-confirmed": radio(60, "He's cured, Rovan. He's asking for his dog.", {
    reply: "You hear that, Wobbin? He remembers you.",
  }),
  "maker-hidden": radio(
    0,
    "Rovan, this horde is taking orders. There's a voice under the static, and Wobbin seems to know it.",
  ),
  "maker-prototype": radio(
    0,
    "Dakko has the prototype. It's a chance, Rovan, not a cure. Keep it safe until we find the Warden.",
  ),
  "maker-shore": radio(
    0,
    "I have his signal. The Warden is at Turkey Point. All this time, he's been calling for his dog.",
  ),
  "maker-network": radio(
    0,
    "The prototype can't work while his network is up. Break both command relays, then draw off his guards. We want him alive, Rovan.",
  ),
  "maker-linked": radio(
    0,
    "Wobbin got through. The Warden is listening. Bring down the Cycler, and we can get him out.",
  ),
  "maker-extract": radio(
    0,
    "The Cycler is down. Go back to the Warden, treat him, and walk him out. Dakko is waiting.",
  ),

  // The shore; the coastal film shows these words too
  "coast-memory": radio(
    60,
    "Rovan, Wobbin recognizes that shore beacon. His maker left a memory there. Restore the signal, then keep it clear while I decode it.",
    { reply: "Hang on, little guy. Let's hear what he left you." },
  ),
  "coast-decoded": radio(
    60,
    "I've got it. Wobbin was his dog's name. He built this little robot so his friend could keep helping people. Get that memory to the shore crew, Rovan.",
    { reply: "Your maker gave you a good heart, Wobbin. Come on, let's get these people home." },
  ),
  "coast-boarding": radio(
    60,
    "Rovan, the crew is boarding. Cover the landing. Keep moving inside that ring, and fight. Wobbin found a way home for them.",
    { reply: "Everybody aboard! Little buddy, your maker would be proud." },
  ),
  "coast-delivered": radio(
    60,
    "Memory delivered. The shore crew has Wobbin's route and the evacuation is open. His maker's work is still saving lives.",
    { reply: "Stack hands, little buddy. We did good." },
  ),
};
