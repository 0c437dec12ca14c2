// Mixes what is heard in a movie, and encodes it.

/** Something that is heard; times count from the movie's begin. */
export interface SoundCue {
  /** Of a sound, or of a film that has one. */
  readonly address: string;
  readonly fromMs: number;
  /** It ends by itself unless something ends it before. */
  untilMs: number;
  readonly loop: boolean;
  /** From 0 to 1. */
  readonly volume: number;
}

export interface MovieSound {
  /** Opus in packets that hold `packetSamples` each, or plain samples: two little-endian bytes for each side. */
  readonly coding: 'opus' | 'plain';
  readonly packets: readonly Uint8Array[];
}

export const sampleRate = 48000;
export const channels = 2;
const packetMs = 20;
export const packetSamples = (sampleRate * packetMs) / 1000;
/** Of plain samples. */
export const bytesPerSample = 2 * channels;
/** What is mixed at a time, so that a long movie takes no more memory than a short one. */
const stretchMs = 10_000;
const bitrate = 128_000;

/** Takes the sound of a movie stretch by stretch. */
interface Coder {
  /** Throws what went wrong with the stretches before. */
  add(sound: AudioBuffer, fromMs: number): void;
  end(): Promise<readonly Uint8Array[]>;
  close(): void;
}

const coders: Readonly<Record<MovieSound['coding'], () => Coder>> = { opus: opusCoder, plain: plainCoder };

/** Nothing where nothing can be heard. */
export async function encodeSound(
  cues: readonly SoundCue[],
  durationMs: number,
  signal: AbortSignal,
  coding: MovieSound['coding'],
): Promise<MovieSound | undefined> {
  const coder = coders[coding]();
  const sounds = new Map<SoundCue, AudioBuffer | undefined>();
  let isHeard = false;
  try {
    for (let from = 0; from < durationMs; from += stretchMs) {
      signal.throwIfAborted();
      const to = Math.min(from + stretchMs, durationMs);
      for (const cue of cues) {
        if (cue.untilMs <= from) sounds.delete(cue);
        else if (cue.fromMs < to && !sounds.has(cue)) sounds.set(cue, await soundAt(cue.address));
      }
      isHeard ||= [...sounds.values()].some(sound => sound !== undefined);
      coder.add(await mixed(sounds, from, to), from);
    }
    const packets = await coder.end();
    return isHeard ? { coding, packets } : undefined;
  } finally {
    coder.close();
  }
}

function opusCoder(): Coder {
  const packets: Uint8Array[] = [];
  let failure: Error | undefined;
  const encoder = new AudioEncoder({
    output(chunk) {
      const data = new Uint8Array(chunk.byteLength);
      chunk.copyTo(data);
      packets.push(data);
    },
    error: error => {
      failure = error;
    },
  });
  encoder.configure({ codec: 'opus', sampleRate, numberOfChannels: channels, bitrate });
  return {
    add(sound, fromMs) {
      if (failure) throw failure;
      encode(encoder, sound, fromMs);
    },
    async end() {
      await encoder.flush();
      if (failure) throw failure;
      return packets;
    },
    close: () => void (encoder.state !== 'closed' && encoder.close()),
  };
}

function plainCoder(): Coder {
  const packets: Uint8Array[] = [];
  return {
    add(sound) {
      const samples = new DataView(new ArrayBuffer(sound.length * bytesPerSample));
      for (let channel = 0; channel < channels; channel++) {
        for (const [at, value] of sound.getChannelData(channel).entries()) {
          const level = Math.max(-1, Math.min(1, value)) * 0x7fff;
          samples.setInt16(at * bytesPerSample + 2 * channel, Math.round(level), true);
        }
      }
      packets.push(new Uint8Array(samples.buffer));
    },
    end: async () => packets,
    close: () => {},
  };
}

/** Nothing for films without a sound, and for what can't be decoded. */
async function soundAt(address: string): Promise<AudioBuffer | undefined> {
  const response = await fetch(address, { credentials: 'include' });
  if (!response.ok) return undefined;
  const context = new OfflineAudioContext(channels, 1, sampleRate);
  return context.decodeAudioData(await response.arrayBuffer()).catch(() => undefined);
}

function mixed(
  sounds: ReadonlyMap<SoundCue, AudioBuffer | undefined>,
  from: number,
  to: number,
): Promise<AudioBuffer> {
  const context = new OfflineAudioContext(channels, Math.ceil(((to - from) * sampleRate) / 1000), sampleRate);
  for (const [{ fromMs, untilMs, loop, volume }, buffer] of sounds) {
    if (!buffer) continue;
    const passed = Math.max(0, from - fromMs) / 1000;
    if (!loop && passed >= buffer.duration) continue;
    const source = new AudioBufferSourceNode(context, { buffer, loop });
    source.connect(new GainNode(context, { gain: volume })).connect(context.destination);
    source.start(Math.max(0, fromMs - from) / 1000, passed % buffer.duration);
    if (untilMs < to) source.stop((untilMs - from) / 1000);
  }
  return context.startRendering();
}

function encode(encoder: AudioEncoder, sound: AudioBuffer, from: number): void {
  const data = new Float32Array(sound.length * channels);
  for (let channel = 0; channel < channels; channel++)
    data.set(sound.getChannelData(channel), channel * sound.length);
  const samples = new AudioData({
    format: 'f32-planar',
    sampleRate,
    numberOfFrames: sound.length,
    numberOfChannels: channels,
    timestamp: from * 1000,
    data,
  });
  encoder.encode(samples);
  samples.close();
}
