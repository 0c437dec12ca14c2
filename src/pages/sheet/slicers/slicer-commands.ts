// What is done with slicers and timelines, and the ribbon's tab for the selected one.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { Choice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { large, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { presetStyleLabel } from '#pages/sheet/tables/style-gallery.ts';
import { tr } from '#types/tr.ts';
import type { SlicerChange, TimelineChange } from '#xlsx/edit/slicers/frame-settings.ts';
import { presetTimelineStyles, timelineLook } from '#xlsx/slicers/draw-timeline.ts';
import { type TimeLevel, timeLevels } from '#xlsx/slicers/periods.ts';
import { presetLook, presetSlicerStyles } from '#xlsx/slicers/slicer-look.ts';
import type { FrameState } from './frame-state.ts';
import {
  openConnections,
  openFrameSettings,
  openInsertSlicer,
  openInsertTimeline,
} from './slicer-dialogs.ts';

/**
 * What the rows below decide by, derived from the editor by the first argument of `commandTable`.
 * `frame` is missing unless a single slicer or timeline is selected.
 */
interface Facts {
  readonly view: SheetEditor;
  readonly frame: FrameState | undefined;
  readonly enabled: boolean;
}

/**
 * Needs a selected frame: the name is read without a check, so a command that calls this has to be
 * disabled when `frame` is missing, as `ofFrame` and `ofSlicer` see to.
 */
const changeSlicer = ({ view, frame }: Facts, change: SlicerChange) =>
  view.client.edit({ op: 'change_slicer', slicer: frame!.name, ...change });
const changeTimeline = ({ view, frame }: Facts, change: TimelineChange) =>
  view.client.edit({ op: 'change_timeline', timeline: frame!.name, ...change });

/**
 * For commands that both kinds share; `ofSlicer` is for those that a timeline has no setting for.
 */
const ofFrame = ({ frame, enabled }: Facts) => ({ enabled: enabled && frame !== undefined });
const ofSlicer = ({ frame, enabled }: Facts) => ({ enabled: enabled && frame?.kind === 'slicer' });

/**
 * The `Record` type asks for a label for every level, so a level added to `TimeLevel` doesn't
 * compile until it has one here.
 */
const levelLabels: Readonly<Record<TimeLevel, string>> = {
  years: tr('Years'),
  quarters: tr('Quarters'),
  months: tr('Months'),
  days: tr('Days'),
};

/**
 * One command for each level, with ids such as `timeline.months`. `frameTab` builds the same ids
 * for its menu, so both must change together.
 */
const levelRows = timeLevels.map(
  (level): CommandRow<Facts> => ({
    id: `timeline.${level}`,
    label: levelLabels[level],
    // The level in use is checked, so the menu acts as a choice of one among them.
    now: ({ frame, enabled }) => ({
      enabled: enabled && frame?.kind === 'timeline',
      checked: frame?.kind === 'timeline' && frame.level === level,
    }),
    run: facts => changeTimeline(facts, { level }),
  }),
);

/** What somebody types as a number; nothing for another text. */
function positive(text: string | undefined): number | undefined {
  // A decimal comma is taken too: '2,5' gives 2.5. Other words and a missing text become NaN,
  // which fails the comparison; an empty text becomes 0 and is refused as well, and so is
  // infinity.
  const number = Number(text?.replace(',', '.'));
  return number > 0 && Number.isFinite(number) ? number : undefined;
}

/**
 * Facts are derived first, then each row answers with `now` how it stands and with `run` does its
 * work. A document that is only read disables the rows through `enabled`, but doesn't make them
 * absent.
 */
export const slicerCommands = commandTable(
  (view: SheetEditor): Facts => ({ view, frame: view.sheet?.frame, enabled: !view.readOnly }),
  [
    {
      id: 'slicer.insert',
      label: tr('Slicer…'),
      icon: 'FilterAdd',
      now({ view, enabled }) {
        // Either a table or a PivotTable at the active cell will do. With neither, the command is
        // absent instead of merely disabled, so it doesn't take up room in the menu of cells.
        const hasItems = (view.sheet?.table ?? view.sheet?.pivot) !== undefined;
        return { enabled: enabled && hasItems, absent: !hasItems };
      },
      run: ({ view }) => openInsertSlicer(view),
    },
    {
      id: 'timeline.insert',
      label: tr('Timeline…'),
      icon: 'CalendarAdd',
      // Only a PivotTable counts here, because `insertTimelines` refuses anything else. The
      // command stays in place, disabled, when there is none.
      now: ({ view, enabled }) => ({ enabled: enabled && view.sheet?.pivot !== undefined }),
      run: ({ view }) => openInsertTimeline(view),
    },
    {
      id: 'slicer.settings',
      label: tr('Settings…'),
      icon: 'Settings',
      now: facts => ({ ...ofFrame(facts), absent: !facts.frame }),
      run: ({ view, frame }) => openFrameSettings(view, frame!),
    },
    {
      id: 'slicer.connections',
      label: tr('Report Connections…'),
      icon: 'PlugConnected',
      // A slicer of a table has `filtersPivots` false, so it shows this command disabled.
      // Timelines always have it true.
      now: ({ frame, enabled }) => ({ enabled: enabled && frame?.filtersPivots === true, absent: !frame }),
      run: ({ view, frame }) => openConnections(view, frame!),
    },
    {
      id: 'slicer.caption',
      label: tr('Caption'),
      now: facts => ({ ...ofFrame(facts), value: facts.frame?.caption ?? '' }),
      run: (facts, caption) => {
        // An emptied field sends no edit, so the caption stays as it was.
        if (!caption) return undefined;
        return facts.frame?.kind === 'timeline'
          ? changeTimeline(facts, { caption })
          : changeSlicer(facts, { caption });
      },
    },
    {
      id: 'slicer.columns',
      label: tr('Columns'),
      // Nothing is shown for a timeline, which has no columns; the check of `kind` also lets the
      // type give access to `columns`.
      now: facts => ({
        ...ofSlicer(facts),
        value: facts.frame?.kind === 'slicer' ? String(facts.frame.columns) : '',
      }),
      run: (facts, text) => {
        const columns = positive(text);
        // Text that isn't a positive number is dropped without an edit.
        return columns === undefined ? undefined : changeSlicer(facts, { columns });
      },
    },
    {
      id: 'slicer.rowHeight',
      label: tr('Button Height'),
      // Shown with at most one decimal, so 18.75 reads 18.8. Only the shown text is rounded; the
      // stored height changes when somebody enters a new one.
      now: facts => ({
        ...ofSlicer(facts),
        value: facts.frame?.kind === 'slicer' ? String(Math.round(facts.frame.rowHeight * 10) / 10) : '',
      }),
      run: (facts, text) => {
        const rowHeight = positive(text);
        return rowHeight === undefined ? undefined : changeSlicer(facts, { rowHeight });
      },
    },
    {
      id: 'slicer.style',
      label: tr('Styles'),
      now: facts => ({ ...ofFrame(facts), value: facts.frame?.style ?? '' }),
      run: (facts, style = '') =>
        facts.frame?.kind === 'timeline' ? changeTimeline(facts, { style }) : changeSlicer(facts, { style }),
    },
    ...levelRows,
  ],
  {
    ribbon: {
      insert: [{ label: tr('Filters'), controls: [large('slicer.insert'), large('timeline.insert')] }],
    },
    menus: { cells: ['slicer.insert'], object: ['slicer.settings', 'slicer.connections'] },
  },
);

/**
 * The tab of one kind of frame. Caption, settings, connections and styles are common to both; the
 * time levels are added only for a timeline, the group of buttons only for a slicer. `colors` are
 * those of the theme, needed for the pictures of the styles.
 */
export const frameTab = (kind: FrameState['kind'], colors: readonly string[]): RibbonTab => ({
  id: kind,
  label: kind === 'slicer' ? tr('Slicer') : tr('Timeline'),
  contextual: true,
  groups: [
    {
      label: kind === 'slicer' ? tr('Slicer') : tr('Timeline'),
      controls: [
        { kind: 'typed', command: 'slicer.caption', choices: [], width: 130 },
        large('slicer.settings'),
        large('slicer.connections'),
        ...(kind === 'timeline'
          ? [
              menu(
                tr('Time Level'),
                'CalendarMonth',
                timeLevels.map(level => `timeline.${level}`),
                true,
              ),
            ]
          : []),
      ],
    },
    {
      label: tr('Styles'),
      controls: [{ kind: 'gallery', command: 'slicer.style', choices: frameStyles(kind, colors) }],
    },
    ...(kind === 'slicer'
      ? [
          {
            label: tr('Buttons'),
            controls: [
              { kind: 'typed', command: 'slicer.columns', choices: [], width: 70 },
              rows,
              { kind: 'typed', command: 'slicer.rowHeight', choices: [], width: 70 },
            ] as const,
          },
        ]
      : []),
  ],
});

function frameStyles(kind: FrameState['kind'], colors: readonly string[]): readonly Choice[] {
  const book = { theme: { colors } };
  const names = kind === 'slicer' ? presetSlicerStyles : presetTimelineStyles;
  return names.map(value => {
    // A slicer's look keeps its color in a `fill` within each state, while a timeline's gives the
    // color itself. Both are brought to the same pair here, chosen first.
    const [on, off] =
      kind === 'slicer'
        ? [presetLook(book, value).selected.fill!, presetLook(book, value).unselected.fill!]
        : [timelineLook(book, value).selected, timelineLook(book, value).unselected];
    return { value, label: presetStyleLabel(value), picture: samplePicture(on, off) };
  });
}

/** Three buttons, the last one not chosen. */
function samplePicture(on: string, off: string): string {
  // The bars begin at 4, 15 and 26. Each is 9 high, which leaves gaps of 2, and the last ends at
  // 35 within the 40 of the picture.
  const bars = [on, on, off].map(
    (fill, at) => `<rect x="4" y="${4 + at * 11}" width="48" height="9" fill="${fill}" stroke="#BFBFBF"/>`,
  );
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 40" width="56" height="40">${bars.join('')}</svg>`;
  // The encoding is needed because colors contain '#', which would otherwise begin the fragment of
  // the URI and cut the picture off there.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
