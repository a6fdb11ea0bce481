// The page's own small sound: three radio lines and the thud of the kick.

const clipNames = ["oskid-warning-v1", "shelf-kick-v3", "horde-v3"] as const;
const noiseSeconds = 0.6;

/** A running sound with all that it is played through. */
interface SynthVoice {
  source: AudioScheduledSourceNode;
  nodes: AudioNode[];
}

let context: AudioContext | undefined;
let clips: AudioBuffer[] = [];
let noise: AudioBuffer | undefined;
let voice: AudioBufferSourceNode | undefined;
const synth = new Set<SynthVoice>();

/** Switched by the player. */
export const encounterSound = { muted: false };

async function loadClip(audio: AudioContext, name: string): Promise<AudioBuffer> {
  const response = await fetch(`./audio/radio/${name}.mp3`);
  if (!response.ok) throw new Error("Audio unavailable");
  return audio.decodeAudioData(await response.arrayBuffer());
}

function fadingNoise(audio: AudioContext): AudioBuffer {
  const length = Math.round(noiseSeconds * audio.sampleRate);
  const buffer = audio.createBuffer(1, length, audio.sampleRate);
  const samples = buffer.getChannelData(0);
  for (let index = 0; index < length; index++) {
    samples[index] = (2 * Math.random() - 1) * Math.exp((-5 * index) / length);
  }
  return buffer;
}

/** Call it on the player's tap. When a clip fails nothing is kept, so that the next tap tries again. */
export async function loadEncounterAudio(): Promise<void> {
  context ??= new AudioContext();
  const audio = context;
  await audio.resume();
  if (clips.length === 0) clips = await Promise.all(clipNames.map((name) => loadClip(audio, name)));
  noise ??= fadingNoise(audio);
}

/** Until the next tap: sound that runs keeps many a computer from going to sleep, even in silence. */
export function restEncounterAudio(): void {
  if (context?.state === "running") void context.suspend();
}

/** Goes on with `then` when the line has been said, or at once without sound. */
export function playEncounterClip(clip: number, then?: () => void): void {
  stopEncounterVoice();
  if (encounterSound.muted || !context) {
    then?.();
    return;
  }
  const source = new AudioBufferSourceNode(context, { buffer: clips[clip] });
  source.connect(context.destination);
  source.onended = () => {
    voice = undefined;
    then?.();
  };
  voice = source;
  source.start();
}

/** What was to follow the line doesn't. */
export function stopEncounterVoice(): void {
  if (!voice) return;
  voice.onended = null;
  voice.stop();
  voice.disconnect();
  voice = undefined;
}

function playThrough(source: AudioScheduledSourceNode, effects: AudioNode[], output: AudioNode): void {
  const sound: SynthVoice = { source, nodes: [source, ...effects] };
  [...effects, output].reduce<AudioNode>((from, to) => from.connect(to), source);
  synth.add(sound);
  source.onended = () => endSynthVoice(sound);
}

function endSynthVoice(sound: SynthVoice): void {
  for (const node of sound.nodes) node.disconnect();
  synth.delete(sound);
}

export function playImpactThud(): void {
  if (!context || !noise || encounterSound.muted) return;
  const now = context.currentTime;
  const boom = new OscillatorNode(context, { type: "triangle", frequency: 135 });
  boom.frequency.setValueAtTime(135, now);
  boom.frequency.exponentialRampToValueAtTime(32, now + 0.25);
  const fade = new GainNode(context);
  fade.gain.setValueAtTime(0.24, now);
  fade.gain.exponentialRampToValueAtTime(0.001, now + 0.38);
  playThrough(boom, [fade], context.destination);
  boom.start(now);
  boom.stop(now + 0.4);

  const crash = new AudioBufferSourceNode(context, { buffer: noise });
  const muffle = new BiquadFilterNode(context, { type: "lowpass", frequency: 2400 });
  playThrough(crash, [muffle, new GainNode(context, { gain: 0.24 })], context.destination);
  crash.start(now + 0.025);
}

export function stopEncounterSynth(): void {
  for (const sound of synth) {
    sound.source.stop();
    endSynthVoice(sound);
  }
}
