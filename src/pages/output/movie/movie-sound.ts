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

/** AAC and Opus come in packets, plain samples with two little-endian bytes for each side. */
export type SoundCoding = 'aac' | 'opus' | 'plain';

export interface MovieSound {
  readonly coding: SoundCoding;
  readonly packets: readonly Uint8Array[];
  /** What players of AAC have to know before the first packet. */
  readonly decoder?: Uint8Array | undefined;
}

export const sampleRate = 48000;
export const channels = 2;
/** Of each packet. */
export const packetSamples = { aac: 1024, opus: sampleRate / 50 } as const;
/** Of plain samples. */
export const bytesPerSample = 2 * channels;
/** What is mixed at a time, so that a long movie takes no more memory than a short one. */
const stretchMs = 10_000;
const bitrate = 128_000;

/** Takes the sound of a movie stretch by stretch. */
interface Coder {
  /** Throws what went wrong with the stretches before. */
  add(sound: AudioBuffer, fromMs: number): void;
  end(): Promise<Omit<MovieSound, 'coding'>>;
  close(): void;
}

const codecs = { aac: 'mp4a.40.2', opus: 'opus' } as const;

const configOf = (coding: keyof typeof codecs): AudioEncoderConfig => ({
  ...{ codec: codecs[coding], sampleRate, numberOfChannels: channels, bitrate },
});

const coders: Readonly<Record<SoundCoding, () => Coder>> = {
  aac: () => packetCoder('aac'),
  opus: () => packetCoder('opus'),
  plain: plainCoder,
};

/** All players of MP4 files know AAC, but not every computer can make it; newer players know Opus. */
export async function packetCoding(): Promise<keyof typeof codecs> {
  const { supported } = await AudioEncoder.isConfigSupported(configOf('aac'));
  return supported ? 'aac' : 'opus';
}

/** Nothing where nothing can be heard. */
export async function encodeSound(
  cues: readonly SoundCue[],
  durationMs: number,
  signal: AbortSignal,
  coding: SoundCoding,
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
    const sound = await coder.end();
    return isHeard ? { coding, ...sound } : undefined;
  } finally {
    coder.close();
  }
}

function packetCoder(coding: keyof typeof codecs): Coder {
  const packets: Uint8Array[] = [];
  let decoder: Uint8Array | undefined;
  let failure: Error | undefined;
  const encoder = new AudioEncoder({
    output(chunk, about) {
      const data = new Uint8Array(chunk.byteLength);
      chunk.copyTo(data);
      packets.push(data);
      const { description } = about?.decoderConfig ?? {};
      if (description) decoder ??= new Uint8Array(description as ArrayBuffer).slice();
    },
    error: error => {
      failure = error;
    },
  });
  encoder.configure(configOf(coding));
  return {
    add(sound, fromMs) {
      if (failure) throw failure;
      encode(encoder, sound, fromMs);
    },
    async end() {
      await encoder.flush();
      if (failure) throw failure;
      return { packets, decoder };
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
    end: async () => ({ packets }),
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
