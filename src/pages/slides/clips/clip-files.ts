// The file of a film or sound, kept by the main process until the presentation is saved with it.
import { kestro } from '#bridge/kestro.ts';
import type { ClipAnswer, KeptClip } from '#shared/channels/media/clips.ts';
import { IPC } from '#shared/channels.ts';
import { SAVE_CHUNK_BYTES } from '#shared/payload.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export type ClipKind = 'video' | 'audio';

export const isClip = ({ type }: { readonly type: string }): boolean => /^(?:video|audio)\//.test(type);

export const clipKindOf = (contentType: string): ClipKind =>
  contentType.startsWith('audio/') ? 'audio' : 'video';

/** Nothing when the person chose none. */
export async function chooseClip(kind: ClipKind): Promise<KeptClip | undefined> {
  const answer = await kestro().request(IPC.chooseClip, { kind });
  return answer === null ? undefined : kept(answer);
}

/** A file that was dropped or pasted goes over in pieces: it may be longer than there is room for. */
export async function keepClip(file: File): Promise<KeptClip> {
  let clip: string | undefined;
  for (let at = 0; ; at += SAVE_CHUNK_BYTES) {
    const piece = new Uint8Array(await file.slice(at, at + SAVE_CHUNK_BYTES).arrayBuffer());
    const sent = { fileName: file.name, piece, ...(clip && { clip }) };
    const answer = kept(await kestro().request(IPC.keepClip, sent));
    if (at + SAVE_CHUNK_BYTES >= file.size) return answer;
    clip = answer.clip;
  }
}

function kept(answer: ClipAnswer): KeptClip {
  if (!('error' in answer)) return answer;
  const reasons = {
    unsupported: tr('This isn’t a film or sound that can be put on a slide.'),
    tooLarge: tr('This file is too large for a slide: a presentation can hold films of up to 512 MB.'),
    failed: tr('This file couldn’t be read.'),
  };
  throw new UserFacingError(reasons[answer.error]);
}
