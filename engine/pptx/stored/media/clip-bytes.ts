// Films and sounds that edits bring along. They are too large to travel in every edit, so a host may keep them aside, and
// edits name them.
import { fromBase64 } from '#core/bytes/base64.ts';

/** Gives a kept clip by its name; fails for one that it doesn't keep. */
export type KeptClips = (name: string) => Uint8Array;

let keptClips: KeptClips | undefined;

/** To be called once, by hosts that keep clips. */
export function setKeptClips(clips: KeptClips): void {
  keptClips = clips;
}

const prefix = 'kept:';

/** How an edit names a clip that its host keeps. */
export const keptClip = (name: string): string => `${prefix}${name}`;

/** The bytes of a clip in an edit: base64, or a kept one. */
export function clipBytes(clip: string): Uint8Array {
  if (!clip.startsWith(prefix)) return fromBase64(clip);
  if (keptClips === undefined) throw new Error('No clips are kept here');
  return keptClips(clip.slice(prefix.length));
}
