// Answers pages that put films and sounds on slides, and plays them there.

import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { type ClipKind, clipTypes, lowerExtension, sizeLimits } from '#main/files/picked/file-types.ts';
import { keptClip } from '#pptx/stored/media/clip-bytes.ts';
import { type ClipAnswer, clipChannels } from '#shared/channels/media/clips.ts';
import type { Dialogs, Messages } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import type { KeptClips } from './kept-clips.ts';

export interface ClipsHost {
  readonly messages: Pick<Messages, 'answer'>;
  readonly dialogs: Pick<Dialogs, 'open'>;
  readonly clips: KeptClips;
  /** Where a page finds a kept clip. */
  readonly addressOf: (name: string) => string;
}

export function answerClips({ messages, dialogs, clips, addressOf }: ClipsHost): void {
  // Video is asked first, so an ending listed under both kinds would count as video. Undefined
  // means that neither has it.
  const typeOf = (fileName: string) =>
    clipTypes.video.get(lowerExtension(fileName)) ?? clipTypes.audio.get(lowerExtension(fileName));
  const answerFor = (name: string, fileName: string): ClipAnswer => {
    // Both callers have turned away unknown endings before; a new caller must do so too.
    const contentType = typeOf(fileName)!;
    return { clip: keptClip(name), address: addressOf(name), fileName: basename(fileName), contentType };
  };
  messages.answer(clipChannels.chooseClip, async ({ kind }, { window }) => {
    const filters = [{ name: namesOf()[kind], extensions: extensionsOf(kind) }];
    const [path] = await dialogs.open(window, { filters });
    if (path === undefined) return null;
    // The ending is looked up under both kinds, so a sound chosen among videos is taken, with its
    // own type.
    if (!typeOf(path)) return { error: 'unsupported' };
    try {
      // Asked before copying, so a file that is too large leaves nothing to drop.
      if ((await stat(path)).size > sizeLimits.media) return { error: 'tooLarge' };
      return answerFor(await clips.copy(path), path);
    } catch (error) {
      console.error('A clip can’t be read:', error);
      return { error: 'failed' };
    }
  });
  messages.answer(clipChannels.keepClip, async ({ fileName, clip, piece }) => {
    if (!typeOf(fileName)) return { error: 'unsupported' };
    // The first piece comes without a clip and gets a new name. Later ones bring the clip as
    // answerFor gave it, and KeptClips accepts only the bare name.
    const { name, size } = await clips.add(fileName, piece, clip?.replace(keptClip(''), ''));
    // The size is that of all pieces so far, so the limit holds for the whole clip; exactly the
    // limit is still allowed.
    if (size <= sizeLimits.media) return answerFor(name, fileName);
    // The pieces already written go too, or a clip that no slide can use would stay in the folder.
    clips.drop(name);
    return { error: 'tooLarge' };
  });
}

/**
 * A function, so that tr is asked at each dialog and not once at loading.
 */
const namesOf = (): Readonly<Record<ClipKind, string>> => ({ video: tr('Videos'), audio: tr('Audio') });

/**
 * The keys begin with a dot, which the dialog's filters go without: '.abc' becomes 'abc'.
 */
const extensionsOf = (kind: ClipKind) => [...clipTypes[kind].keys()].map(extension => extension.slice(1));
