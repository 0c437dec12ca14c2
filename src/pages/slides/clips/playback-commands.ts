// What can be done with films and sounds: put them on slides, and say how they play.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { button, large, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { ClipSettings } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { ClipStart, PlaybackChange } from '#pptx/edit/clips/playback.ts';
import { tr } from '#types/tr.ts';
import { addCaptions, removeCaptions } from './captions.ts';
import { usualSettings } from './clip-element.ts';
import { insertChosenClip } from './insert-clip.ts';

/**
 * Both commands share these conditions: there must be a slide to put the clip on, the deck must be
 * open for editing, and masters must not be in front.
 */
export const insertClipTable = commandTable(
  (view: SlideTools) => ({
    view,
    enabled: view.slide !== undefined && !view.readOnly && !view.showsMasters,
  }),
  [
    {
      id: 'insert.video',
      label: tr('Video…'),
      icon: 'Video',
      run: ({ view }) => insertChosenClip(view, 'video'),
    },
    {
      id: 'insert.audio',
      label: tr('Audio…'),
      icon: 'SpeakerBox',
      run: ({ view }) => insertChosenClip(view, 'audio'),
    },
  ],
  {
    ribbon: {
      insert: [{ label: tr('Media'), rank: 1, controls: [large('insert.video'), large('insert.audio')] }],
    },
  },
);

/** How the selected clips play; nothing while something else is selected. */
interface PlaybackFacts {
  readonly view: SlideTools;
  /**
   * Never empty here, as playbackOf gives no facts without a first clip. Settings and start below
   * are those of that first clip, while changes go to all of them.
   */
  readonly clips: readonly SlideShape[];
  readonly settings: Omit<ClipSettings, 'shapeId'>;
  readonly start: ClipStart;
  readonly enabled: boolean;
}

/**
 * One shape without media empties the whole answer: a film selected with a picture gives no clips.
 * An empty selection passes `every` and comes back as it is, so callers must expect an empty list.
 */
export const selectedClips = ({ selected, showsMasters }: SlideTools): readonly SlideShape[] =>
  !showsMasters && selected.every(({ media }) => media) ? selected : [];

function playbackOf(view: SlideTools): PlaybackFacts | undefined {
  const clips = selectedClips(view);
  const [clip] = clips;
  const { slide } = view;
  if (!slide || !clip) return undefined;
  // A clip without an entry of its own leaves this undefined, and spreading that adds nothing: the
  // usual settings then hold, such as a volume of 0.8.
  const own = slide.clips?.find(({ shapeId }) => shapeId === clip.id);
  return {
    view,
    clips,
    settings: { ...usualSettings, ...own },
    start: startOf(slide, clip),
    enabled: !view.readOnly,
  };
}

/** What starts a clip, as its effects tell. */
function startOf({ animations = [] }: Slide, { id }: SlideShape): ClipStart {
  // Effects with a trigger are passed over, since they don't belong to the slide's own run of
  // effects. The first that is left decides.
  const turn = animations.find(
    ({ shapeId, presetClass, trigger }) => shapeId === id && presetClass === 'mediacall' && !trigger,
  );
  // Without such an effect only a click on the clip itself starts it. With one, `onClick` reads as
  // in click sequence, and every other start, such as `afterPrevious`, as automatic.
  if (!turn) return 'whenClickedOn';
  return turn.start === 'onClick' ? 'inClickSequence' : 'automatically';
}

/**
 * Sends one operation for each clip, all in a single edit, and each with the same new values.
 */
const change = ({ view, clips }: PlaybackFacts, changed: PlaybackChange): Promise<void> =>
  view.edit(
    clips.map(({ id }) => ({
      type: 'media.playback',
      slideIndex: view.current,
      shapeId: String(id),
      ...changed,
    })),
  );

/**
 * Only settings that are true or false may stand here, because `switched` negates them.
 * playAcrossSlides is a number and has a command of its own.
 */
type Switch = 'loop' | 'rewind' | 'hideWhenStopped' | 'fullScreen' | 'muted';

/** One thing that is on or off. */
const switched = (name: Switch, label: string, icon: string) => ({
  id: `clip.${name}`,
  label,
  icon,
  now: ({ settings }: PlaybackFacts) => ({ checked: settings[name] }),
  // The first clip decides for all: if it loops and the second doesn't, both are told not to loop,
  // and the next run has both loop.
  run: (about: PlaybackFacts) => change(about, { [name]: !about.settings[name] }),
});

/**
 * Written just as the volume command shows its value, so that 0.8 matches `80 %`. Other values can
 * be typed.
 */
const volumes = ['100 %', '80 %', '50 %', '25 %', '10 %'];

/**
 * The values are those that startOf returns and that the start command sends back, so all three
 * places must change together.
 */
const starts: readonly Choice[] = [
  { value: 'inClickSequence', label: tr('In Click Sequence') },
  { value: 'automatically', label: tr('Automatically') },
  { value: 'whenClickedOn', label: tr('When Clicked On') },
];

export const playbackTable = commandTable(
  playbackOf,
  [
    {
      id: 'clip.play',
      label: tr('Play'),
      icon: 'Play',
      // Leaves out whether the deck is read-only: playing a clip here changes nothing in it.
      now: () => ({ enabled: true }),
      run: ({ view }) => view.overlays.clipBar.toggle(),
    },
    {
      id: 'clip.start',
      label: tr('Start'),
      now: ({ start }) => ({ value: start }),
      run: (about, start) => change(about, { start: start as ClipStart }),
    },
    {
      id: 'clip.volume',
      label: tr('Volume'),
      // Rounded, because 0.29 * 100 gives 28.999999999999996 and should read `29 %`.
      now: ({ settings }) => ({ value: `${Math.round(settings.volume * 100)} %` }),
      // Takes a decimal comma and ignores what follows the number: `12,5 %` becomes 12.5 and is
      // kept as 0.125. Text without a number gives NaN, which fails both comparisons and so ends
      // in the notice, as 120 does.
      async run(about, text = '') {
        const percent = Number.parseFloat(text.replace(',', '.'));
        if (percent >= 0 && percent <= 100) await change(about, { volume: percent / 100 });
        else about.view.host.notify(tr('Give the volume from 0 to 100 %.'));
      },
    },
    switched('muted', tr('Mute'), 'SpeakerMute'),
    switched('loop', tr('Loop until Stopped'), 'ArrowRepeatAll'),
    switched('rewind', tr('Rewind after Playing'), 'Previous'),
    {
      ...switched('hideWhenStopped', tr('Hide While Not Playing'), 'EyeOff'),
      // Stands after the spread to replace the `now` of `switched`, while its `run` stays. The
      // other label appears only if every selected clip is a sound.
      now: ({ clips, settings }) => ({
        checked: settings.hideWhenStopped,
        ...(clips.every(({ media }) => media?.kind === 'audio') && { label: tr('Hide During Show') }),
      }),
    },
    {
      ...switched('fullScreen', tr('Play Full Screen'), 'FullScreenMaximize'),
      // A single sound among the selected clips turns this off, as it has no picture to fill the
      // screen.
      now: ({ clips, settings, enabled }) => ({
        checked: settings.fullScreen,
        enabled: enabled && clips.every(({ media }) => media?.kind === 'video'),
      }),
    },
    {
      id: 'clip.acrossSlides',
      label: tr('Play across Slides'),
      icon: 'SlideMultiple',
      now: ({ settings }) => ({ checked: settings.playAcrossSlides > 1 }),
      // Anything above 1 counts as on. A clip with 5 therefore shows as checked; the next run sets
      // it to 1 and the one after that to 999, not back to 5.
      run: about => change(about, { playAcrossSlides: about.settings.playAcrossSlides > 1 ? 1 : 999 }),
    },
    {
      id: 'clip.background',
      label: tr('Play in Background'),
      icon: 'Headphones',
      // The style goes out together with looping and hiding in one change, so that the three are
      // set by a single edit.
      run: about => change(about, { style: 'playInBackground', loop: true, hideWhenStopped: true }),
    },
    {
      id: 'clip.noStyle',
      label: tr('No Style'),
      icon: 'ArrowReset',
      run: about => change(about, { style: 'none' }),
    },
    {
      id: 'clip.addCaptions',
      label: tr('Insert Captions…'),
      icon: 'ClosedCaption',
      // Exactly one film must be selected, which is what lets this command take `clips[0]` without
      // a check.
      now: ({ clips, enabled }) => ({
        enabled: enabled && clips.length === 1 && clips[0]!.media?.kind === 'video',
      }),
      run: ({ view, clips }) => addCaptions(view, clips[0]!),
    },
    {
      id: 'clip.removeCaptions',
      label: tr('Remove All Captions'),
      icon: 'ClosedCaptionOff',
      // One clip with captions is enough, though the whole selection is handed over.
      now: ({ clips, enabled }) => ({ enabled: enabled && clips.some(({ media }) => media?.captions) }),
      run: ({ view, clips }) => removeCaptions(view, clips),
    },
  ],
  {
    ribbon: {
      playback: [
        { label: tr('Preview'), controls: [large('clip.play')] },
        {
          label: tr('Options'),
          rank: 2,
          controls: [
            { kind: 'choice', command: 'clip.start', width: 150, choices: starts },
            toggle('clip.loop', true),
            toggle('clip.hideWhenStopped', true),
            toggle('clip.fullScreen', true),
            rows,
            { kind: 'typed', command: 'clip.volume', choices: volumes },
            toggle('clip.muted'),
            toggle('clip.rewind', true),
            toggle('clip.acrossSlides', true),
          ],
        },
        {
          label: tr('Audio Styles'),
          rank: 1,
          controls: [button('clip.background', true), rows, button('clip.noStyle', true)],
        },
        {
          label: tr('Captions'),
          controls: [button('clip.addCaptions', true), rows, button('clip.removeCaptions', true)],
        },
      ],
    },
    menus: { object: ['clip.play'] },
  },
);
