// Encodes pictures, each shown for a while, as a movie that players everywhere can show.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type MovieFormat, type MovieFrame, movieFile } from './movie-file.ts';
import { encodeSound, packetCoding, type SoundCue } from './movie-sound.ts';

export interface MovieStill {
  /** It is taken at once, and may change afterwards. */
  readonly picture: OffscreenCanvas;
  readonly durationMs: number;
  /** It is much like the one before. */
  readonly follows?: boolean;
  /** The share of the movie that is done with it. */
  readonly done: number;
}

const [mostAcross, mostDown] = [1920, 1080];
const codec = 'avc1.640028';
/** Enough for what moves; stills take next to nothing of it. */
const bitrate = 6_000_000;
const framerate = 25;
/** Players find a place by its last frame, so that a still has one each second. */
const frameMs = 1000;
const mostWaiting = 4;

/**
 * The pieces of the file. `sounds` may fill while the stills are taken. `progress` hears the share that is done; an abort
 * throws its reason.
 */
export async function encodeMovie(
  stills: AsyncIterable<MovieStill>,
  sounds: readonly SoundCue[],
  format: MovieFormat,
  progress: (share: number) => void,
  signal: AbortSignal,
): Promise<readonly Uint8Array[]> {
  const frames: MovieFrame[] = [];
  const durations: number[] = [];
  let decoder: Uint8Array | undefined;
  let canvas: OffscreenCanvas | undefined;
  let failure: Error | undefined;
  const encoder = new VideoEncoder({
    output(chunk, about) {
      const data = new Uint8Array(chunk.byteLength);
      chunk.copyTo(data);
      frames.push({ data, durationMs: durations[frames.length]!, isKey: chunk.type === 'key' });
      const { description } = about?.decoderConfig ?? {};
      if (description) decoder ??= new Uint8Array(description as ArrayBuffer).slice();
    },
    error: error => {
      failure = error;
    },
  });
  try {
    let at = 0;
    for await (const { picture, durationMs, follows = false, done } of stills) {
      canvas ??= await begun(encoder, picture);
      canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
      for (let left = durationMs; left > 0; left -= frameMs) {
        signal.throwIfAborted();
        if (failure) throw failure;
        const shown = Math.min(left, frameMs);
        const frame = new VideoFrame(canvas, { timestamp: at * 1000, duration: shown * 1000 });
        durations.push(shown);
        encoder.encode(frame, { keyFrame: left === durationMs && !follows });
        frame.close();
        at += shown;
        while (encoder.encodeQueueSize > mostWaiting) {
          await new Promise(ready => encoder.addEventListener('dequeue', ready, { once: true }));
        }
      }
      progress(done);
    }
    await encoder.flush();
  } finally {
    if (encoder.state !== 'closed') encoder.close();
  }
  if (!canvas || !decoder) throw new UserFacingError(tr('There is nothing to make a movie of.'));
  const durationMs = durations.reduce((sum, each) => sum + each, 0);
  const coding = async () => (format === 'mov' ? 'plain' : packetCoding());
  const sound = sounds.length > 0 ? await encodeSound(sounds, durationMs, signal, await coding()) : undefined;
  return movieFile({ format, width: canvas.width, height: canvas.height, decoder, frames, sound });
}

/** The canvas of all frames, in the proportions of the first picture. Codecs want even sides. */
async function begun(encoder: VideoEncoder, picture: OffscreenCanvas): Promise<OffscreenCanvas> {
  const scale = Math.min(mostAcross / picture.width, mostDown / picture.height);
  const [width, height] = [picture.width, picture.height].map(side => 2 * Math.round((side * scale) / 2));
  const config = { codec, width: width!, height: height!, bitrate, framerate };
  const { supported } = await VideoEncoder.isConfigSupported(config);
  if (!supported) throw new UserFacingError(tr('Movies can’t be made on this computer.'));
  encoder.configure({ ...config, avc: { format: 'avc' } });
  return new OffscreenCanvas(width!, height!);
}
