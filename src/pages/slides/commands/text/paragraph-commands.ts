// How paragraphs are set: alignment, lists, levels, spacing, and where the text stands in its shape.

import type { ParagraphLook, SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { AlignSource, ListSource } from '#pages/shared/commands/paragraph-commands.ts';
import { pickPictureFile } from '#pages/shared/pictures/picked-pictures.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { blobUri } from '#pages/slides/deck/deck-pictures.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { moveParagraphs, type ParagraphChange } from '#pages/slides/typing/edit-lines.ts';
import {
  changeLines,
  changeParagraphs,
  selectedTargets,
  textLookOf,
} from '#pages/slides/typing/text-format.ts';
import { withFittedText } from '#pages/slides/typing/text-target.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { asItem, asPlain, isItem, onNextLevel, usualItems } from '#pptx/edit/text/paragraphs/list-items.ts';
import { levelsOf } from '#pptx/edit/text/paragraphs/other-level.ts';
import { tr } from '#types/tr.ts';
import { openParagraphDialog } from './paragraph-dialog.tsx';

/**
 * Multiples of a single line. They become part of the ids, such as `spacing.1.5`, and are stored
 * as percent, here 150.
 */
const spacings = [1, 1.5, 2, 2.5, 3];
export const spacingCommands = spacings.map(lines => `spacing.${lines}`);

/**
 * Character, its font and the label. The place in this list makes the id, `list.bullet0` for the
 * first, so a new entry in the middle shifts the ids after it.
 */
const bullets: readonly (readonly [string, string, string])[] = [
  ['•', 'Arial', tr('Filled Round Bullets')],
  ['o', 'Courier New', tr('Hollow Round Bullets')],
  ['▪', 'Arial', tr('Filled Square Bullets')],
  ['–', 'Arial', tr('Dash Bullets')],
  ['✓', 'Segoe UI Symbol', tr('Checkmark Bullets')],
];
export const bulletCommands = [...bullets.map((_, index) => `list.bullet${index}`), 'list.bulletPicture'];

/**
 * The end of the command's id, the numbering format that paragraphs store, and a sample as the
 * label.
 */
const schemes = [
  ['number', 'arabicPeriod', '1. 2. 3.'],
  ['numberBracket', 'arabicParenR', '1) 2) 3)'],
  ['upperRoman', 'romanUcPeriod', 'I. II. III.'],
  ['upperLetter', 'alphaUcPeriod', 'A. B. C.'],
  ['letterBracket', 'alphaLcParenR', 'a) b) c)'],
  ['lowerLetter', 'alphaLcPeriod', 'a. b. c.'],
  ['lowerRoman', 'romanLcPeriod', 'i. ii. iii.'],
] as const;
export const numberCommands = schemes.map(([id]) => `list.look.${id}`);

/** Moves the selected paragraphs a level further in or out, where they look as text does there. */
const moveLevel = (view: SlideRooms, name: string, by: 1 | -1) =>
  changeLines(view, name, (line, { shape }) => onNextLevel(line, by, levelsOf(shape, [line])));

const shift = (id: 'up' | 'down', label: string, shortcut: string, by: 1 | -1): Row => ({
  id: `paragraph.${id}`,
  label,
  shortcut,
  // Needs an open text, as paragraphs are moved relative to a caret or selection; a selected shape
  // alone has none.
  now: ({ view, enabled }) => ({ enabled: enabled && view.typing.open !== undefined }),
  run({ view }) {
    const { open } = view.typing;
    // Nothing is written when `moveParagraphs` gives no result. Otherwise the range it returns is
    // written with the lines, so the selection goes along with the paragraphs.
    const moved = open && moveParagraphs(open.lines, open.range, by);
    if (moved) view.typing.writeLines(label, open, moved.lines, moved.range);
  },
});

/** Changes how text lies in the selected shapes. */
function changeBodies(view: SlideRooms, name: string, updates: ShapeUpdate): void {
  // Splits one change in two kinds of operations, as cells are changed through their table's frame
  // and shapes by themselves. An open text is the sole target, even if more shapes are selected.
  const { slide } = view;
  const open = view.typing.open;
  const targets = open ? [open] : selectedTargets(view);
  if (!slide) return;
  // Of all updates, only the vertical alignment reaches a cell; columns, direction and fitting
  // yield no operation for it.
  const cells = targets.flatMap(({ shape, cell }): DeckOperation[] =>
    cell && updates.verticalAlign
      ? [
          {
            type: 'table.cellStyle',
            slideIndex: slide.index,
            frameId: String(shape.id),
            cells: [cell],
            style: { verticalAlign: updates.verticalAlign },
          },
        ]
      : [],
  );
  // Targets with a cell are kept out, since their `shape` is the whole table. The others get their
  // updates through `withFittedText`, which sees the shape and the change together.
  const shapes = targets
    .filter(({ cell }) => !cell)
    .map(
      ({ shape }): DeckOperation => ({
        type: 'shape.update',
        slideIndex: slide.index,
        shapeId: String(shape.id),
        updates: withFittedText(view, slide, shape, updates),
      }),
    );
  // Shapes and cells go into one edit under one name, not into an edit for each target.
  void view.edit([...shapes, ...cells], { name });
}

const set = (view: SlideRooms, name: string, change: ParagraphChange) => changeParagraphs(view, name, change);

const setList = (view: SlideRooms, name: string, look: ParagraphLook) =>
  changeLines(view, name, line => asItem(line, look));

/**
 * The facts that most rows below start from. Without a paragraph to describe there is nothing to
 * set, so `enabled` is false, as it is in a deck that is read only.
 */
function paragraphFacts(view: SlideRooms) {
  const paragraph = textLookOf(view)?.paragraph;
  return { view, paragraph, enabled: paragraph !== undefined && !view.readOnly };
}

type Row = CommandRow<ReturnType<typeof paragraphFacts>>;

export function alignSource(view: SlideRooms): AlignSource {
  const { paragraph, enabled } = paragraphFacts(view);
  // A paragraph's own alignment wins over the inherited one; if neither is stated, text stands at
  // the left.
  return {
    enabled,
    align: paragraph?.align ?? paragraph?.inherited?.align ?? 'left',
    setAlign: (step, align) => set(view, step, () => ({ align })),
  };
}

export function listSource(view: SlideRooms): ListSource {
  const { paragraph, enabled } = paragraphFacts(view);
  // A bullet character is looked at first, then numbering. A paragraph with neither, as one whose
  // bullet is only a picture, counts as no list here.
  const list = paragraph?.bulletChar ? 'bullet' : paragraph?.bulletNumberingFormat ? 'number' : undefined;
  return {
    enabled,
    list,
    toggleList: kind => {
      const name = kind === 'bullet' ? tr('Bullets') : tr('Numbering');
      // Choosing the kind that is already there takes the list away. Choosing the other kind turns
      // the paragraphs into its usual items directly, without making them plain first.
      if (kind === list) changeLines(view, name, asPlain);
      else setList(view, name, usualItems[kind]);
    },
  };
}

/**
 * Center and the other alignments have no entry and stay as they are when the direction changes.
 */
const mirrored: Readonly<Partial<Record<TextAlign, TextAlign>>> = { left: 'right', right: 'left' };

/** Text that begins at the other side stands there, too. */
const written = (rtl: boolean) => (line: SlideTextLine) => {
  // The inherited alignment counts, too, as a paragraph that states none would otherwise keep it
  // after the turn.
  const align = line.align ?? line.inherited?.align ?? 'left';
  // Paragraphs that already run this way get no change, so repeating the command doesn't flip
  // their alignment back. A missing `rtl` means left to right: a plain paragraph turned to the
  // right gets `rtl: true` and `align: 'right'`.
  return (line.rtl === true) === rtl ? {} : { rtl, align: mirrored[align] ?? align };
};

const writes = (id: string, label: string, icon: string, rtl: boolean): Row => ({
  id: `text.${id}`,
  label,
  icon,
  now: ({ paragraph }) => ({ checked: paragraph !== undefined && (paragraph.rtl === true) === rtl }),
  run: ({ view }) => set(view, label, written(rtl)),
});

/** The text that is selected gets the picture that the person chooses for its bullets. */
async function chooseBullet(view: SlideRooms): Promise<void> {
  // No file, no change: the list is left as it was.
  const file = await pickPictureFile();
  if (!file) return;
  // The picture's data is awaited before `setList` is called, so the paragraphs change only once
  // it is there, and to those selected at that moment.
  setList(view, tr('Bullets'), {
    bulletImageData: await blobUri(file),
    bulletImageContentType: file.type,
  });
}

/**
 * The ids made here from `bullets`, `schemes` and `spacings` must match those in `bulletCommands`,
 * `numberCommands` and `spacingCommands`, which are made from the same lists.
 */
export const paragraphCommands = commandTable(paragraphFacts, [
  writes('ltr', tr('Left-to-Right'), 'TextParagraphDirectionRight', false),
  writes('rtl', tr('Right-to-Left'), 'TextParagraphDirectionLeft', true),
  ...bullets.map(
    ([char, font, label], index): Row => ({
      id: `list.bullet${index}`,
      label,
      now: ({ paragraph }) => ({ checked: paragraph?.bulletChar === char }),
      run: ({ view }) => setList(view, tr('Bullets'), { bulletChar: char, bulletFont: font }),
    }),
  ),
  {
    id: 'list.bulletPicture',
    label: tr('Picture Bullets…'),
    now: ({ paragraph }) => ({ checked: paragraph?.bulletImageData !== undefined }),
    run: ({ view }) => chooseBullet(view),
  },
  ...schemes.map(
    ([id, scheme, label]): Row => ({
      id: `list.look.${id}`,
      label,
      now: ({ paragraph }) => ({ checked: paragraph?.bulletNumberingFormat === scheme }),
      // The scheme is spread over the usual numbered item and replaces its format; whatever else
      // that item sets stays.
      run: ({ view }) =>
        setList(view, tr('Numbering'), { ...usualItems.number, bulletNumberingFormat: scheme }),
    }),
  ),
  {
    id: 'list.demote',
    label: tr('Increase List Level'),
    icon: 'TextIndentIncrease',
    shortcut: 'Alt+Shift+ArrowRight',
    run: ({ view }) => moveLevel(view, tr('Increase List Level'), 1),
  },
  {
    id: 'list.promote',
    label: tr('Decrease List Level'),
    icon: 'TextIndentDecrease',
    shortcut: 'Alt+Shift+ArrowLeft',
    // A list item on level 0 can still go back, as there is the list itself to leave; plain text
    // on level 0 can't.
    now: ({ enabled, paragraph }) => ({
      enabled: enabled && paragraph !== undefined && (paragraph.level > 0 || isItem(paragraph)),
    }),
    run: ({ view }) => moveLevel(view, tr('Decrease List Level'), -1),
  },
  shift('up', tr('Move Paragraph Up'), 'Alt+Shift+ArrowUp', -1),
  shift('down', tr('Move Paragraph Down'), 'Alt+Shift+ArrowDown', 1),
  ...spacings.map(
    (lines): Row => ({
      id: `spacing.${lines}`,
      // A getter, so the number is written for the region in force when the label is read, not
      // when the table was made. One decimal at least gives "1.0" beside "1.5", or "1,5" where a
      // comma is used.
      get label() {
        return lines.toLocaleString(region(), { minimumFractionDigits: 1 });
      },
      // A paragraph that states no percentage counts as 100, so single spacing is shown as checked
      // for it.
      now: ({ paragraph }) => ({ checked: (paragraph?.lineSpacingPct ?? 100) === lines * 100 }),
      // Spacing in points is cleared in the same change, so that a paragraph doesn't keep both
      // measures. The cast lets the explicit undefined pass as a change.
      run: ({ view }) =>
        set(
          view,
          tr('Line Spacing'),
          () => ({ lineSpacingPct: lines * 100, lineSpacingPt: undefined }) as ReturnType<ParagraphChange>,
        ),
    }),
  ),
  {
    id: 'paragraph.dialog',
    label: tr('Paragraph…'),
    icon: 'TextParagraph',
    run: ({ view }) => openParagraphDialog(view),
  },
]);

/** How text lies in its shape; of cells only where it stands. */
function bodyFacts(view: SlideRooms) {
  // The shape with the open text goes before the selection; without one, the first selected shape
  // speaks for all.
  const shape = view.typing.open?.shape ?? view.selected[0];
  const { enabled } = paragraphFacts(view);
  // Off for tables, because `changeBodies` makes no operation for cells from columns, direction or
  // fitting.
  return { view, shape, enabled: enabled && !shape?.tableData };
}

type BodyRow = CommandRow<ReturnType<typeof bodyFacts>>;

/**
 * A `Row`, not a `BodyRow`: its facts come from `paragraphFacts`, which don't rule out tables, as
 * vertical alignment is the one setting that cells take as well. The shape is fetched through
 * `bodyFacts` just for the check mark.
 */
const anchor = (value: 'top' | 'middle' | 'bottom', label: string, icon: string): Row => ({
  id: `anchor.${value}`,
  label,
  icon,
  now: ({ view }) => ({ checked: (bodyFacts(view).shape?.verticalAlign ?? 'top') === value }),
  run: ({ view }) => changeBodies(view, tr('Align Text'), { verticalAlign: value }),
});

export const anchorCommands = commandTable(paragraphFacts, [
  anchor('top', tr('Text at the Top'), 'AlignTop'),
  anchor('middle', tr('Text in the Middle'), 'AlignCenterVertical'),
  anchor('bottom', tr('Text at the Bottom'), 'AlignBottom'),
]);

/**
 * A shape that states no count has one column, so `columns.1` is checked for it.
 */
const columns = (count: number, label: string): BodyRow => ({
  id: `columns.${count}`,
  label,
  now: ({ shape }) => ({ checked: (shape?.textColumnCount ?? 1) === count }),
  run: ({ view }) => changeBodies(view, tr('Columns'), { textColumnCount: count }),
});

/**
 * The value is both the end of the id and what the shape stores; 'horz' stands in where the shape
 * states none.
 */
const direction = (textDirection: string, label: string): BodyRow => ({
  id: `direction.${textDirection}`,
  label,
  now: ({ shape }) => ({ checked: (shape?.textDirection ?? 'horz') === textDirection }),
  run: ({ view }) => changeBodies(view, tr('Text Direction'), { textDirection }),
});

/**
 * A shape without a setting counts as 'NONE'. The change passes through `withFittedText` like the
 * other updates of shapes.
 */
const fit = (autoSize: 'NONE' | 'TEXT_TO_FIT_SHAPE' | 'SHAPE_TO_FIT_TEXT', label: string): BodyRow => ({
  id: `fit.${autoSize}`,
  label,
  now: ({ shape }) => ({ checked: (shape?.autoSize ?? 'NONE') === autoSize }),
  run: ({ view }) => changeBodies(view, tr('Fit Text'), { autoSize }),
});

/**
 * Built on `bodyFacts`, so in contrast to the anchors these rows start from facts that are
 * disabled for tables.
 */
export const bodyCommands = commandTable(bodyFacts, [
  columns(1, tr('One Column')),
  columns(2, tr('Two Columns')),
  columns(3, tr('Three Columns')),
  direction('horz', tr('Horizontal')),
  direction('vert', tr('Rotate All Text 90°')),
  direction('vert270', tr('Rotate All Text 270°')),
  direction('wordArtVert', tr('Stacked')),
  fit('NONE', tr('Don’t Fit')),
  fit('TEXT_TO_FIT_SHAPE', tr('Shrink Text on Overflow')),
  fit('SHAPE_TO_FIT_TEXT', tr('Resize Shape to Fit Text')),
]);
