// Transitions play WAV files alone: other sounds are written as such.
import { toBase64 } from '#core/bytes/base64.ts';
import type { KeptClip } from '#shared/channels/media/clips.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** As many samples each second as any ear hears, in one channel. */
const rate = 44100;
const mostSeconds = 60;

/** How an edit names the sound, or the sound itself in base64. */
export async function waveFile({ clip, address, contentType, fileName }: KeptClip): Promise<string> {
  if (contentType === 'audio/wav') return clip;
  const response = await fetch(address, { credentials: 'include' });
  const sound = await new OfflineAudioContext(1, 1, rate)
    .decodeAudioData(await response.arrayBuffer())
    .catch(() => {
      throw new UserFacingError(
        tr('“{name}” can’t be played here. Choose another sound.', { name: fileName }),
      );
    });
  if (sound.duration > mostSeconds)
    throw new UserFacingError(tr('A transition’s sound can be up to a minute long. Choose a shorter one.'));
  return toBase64(waveOf(sound.getChannelData(0)));
}

function waveOf(samples: Float32Array): Uint8Array {
  const view = new DataView(new ArrayBuffer(44 + samples.length * 2));
  const text = (at: number, letters: string) => {
    for (const [index, letter] of [...letters].entries()) view.setUint8(at + index, letter.charCodeAt(0));
  };
  text(0, 'RIFF');
  view.setUint32(4, view.byteLength - 8, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  // Plain samples, one channel, two bytes each.
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 2],
    [34, 16],
  ] as const)
    view.setUint16(at, value, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * 2, true);
  text(36, 'data');
  view.setUint32(40, samples.length * 2, true);
  for (const [index, sample] of samples.entries())
    view.setInt16(44 + index * 2, Math.round(Math.max(-1, Math.min(1, sample)) * 32767), true);
  return new Uint8Array(view.buffer);
}
