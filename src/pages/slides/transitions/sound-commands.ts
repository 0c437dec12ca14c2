// The sound that begins with a slide's transition.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import { chooseClip } from '#pages/slides/clips/clip-files.ts';
import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import type { TransitionSound } from '#pptx/edit/transitions/write-transition.ts';
import { tr } from '#types/tr.ts';
import { waveFile } from './wave-file.ts';

/**
 * What the sound commands are told about the current slide. A missing `sound` means that its
 * transition has none, which is when No Sound is checked.
 */
interface SoundFacts {
  readonly view: SlideEditor;
  readonly sound: SlideTransition['sound'];
  readonly enabled: boolean;
}

/**
 * Gives no facts at all without a slide or while masters are shown; a read-only view still has
 * facts, but with `enabled` false.
 */
const soundOf = (view: SlideEditor): SoundFacts | undefined =>
  view.slide && !view.showsMasters
    ? { view, sound: view.slide.transition?.sound, enabled: !view.readOnly }
    : undefined;

/**
 * The facts describe the current slide, yet the change goes to all selected slides, in a single
 * edit.
 */
const change = ({ view }: SoundFacts, sound: TransitionSound | null): Promise<void> =>
  view.edit(
    view.slideSelection.map(slideIndex => ({ type: 'slide.transition', slideIndex, sound })),
    { name: tr('Transition Sound') },
  );

async function choose(about: SoundFacts): Promise<void> {
  const chosen = await chooseClip('audio');
  if (!chosen) return;
  // Only the last ending goes: "door.bell.wav" becomes "door.bell".
  const name = chosen.fileName.replace(/\.\w+$/, '');
  // A replaced file hands its looping on to the new one; after no sound or a stop command, looping
  // starts as false.
  const loop = about.sound?.type === 'file' && about.sound.loop;
  // The clip goes through `waveFile` before anything is edited, so if that fails the slides keep
  // their sound and no preview starts.
  await change(about, { type: 'new', name, loop, clip: await waveFile(chosen) });
  await previewSlide(about.view, 'transition');
}

export const transitionSoundTable = commandTable(
  soundOf,
  [
    {
      id: 'transition.noSound',
      label: tr('No Sound'),
      now: ({ sound }) => ({ checked: sound === undefined }),
      run: about => change(about, null),
    },
    {
      id: 'transition.stopSound',
      label: tr('Stop Previous Sound'),
      now: ({ sound }) => ({ checked: sound?.type === 'stopPrevious' }),
      run: about => change(about, { type: 'stopPrevious' }),
    },
    {
      id: 'transition.chooseSound',
      label: tr('Choose Sound…'),
      now: ({ sound }) =>
        sound?.type === 'file' ? { checked: true, label: tr('Sound: {name}…', { name: sound.name }) } : {},
      run: choose,
    },
    {
      id: 'transition.loopSound',
      label: tr('Loop until Next Sound'),
      now: ({ sound, enabled }) => ({
        checked: sound?.type === 'file' && sound.loop,
        enabled: enabled && sound?.type === 'file' && sound.partPath !== undefined,
      }),
      run(about) {
        const { sound } = about;
        if (sound?.type !== 'file' || !sound.partPath) return;
        const { name, partPath } = sound;
        // The new state is the opposite of the current slide's, so selected slides that differed
        // before all end with this file and the same looping.
        return change(about, { type: 'file', name, partPath, loop: !sound.loop });
      },
    },
  ],
  {
    ribbon: {
      transitions: [
        {
          label: tr('Timing'),
          controls: [
            menu(tr('Sound'), 'SpeakerBox', [
              'transition.noSound',
              'transition.stopSound',
              'transition.chooseSound',
              '',
              'transition.loopSound',
            ]),
          ],
        },
      ],
    },
  },
);
