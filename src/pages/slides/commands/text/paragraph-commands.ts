// How paragraphs are set: alignment, lists, levels, spacing, and where the text stands in its shape.

import type { SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { ParagraphChange } from '#pages/slides/typing/edit-lines.ts';
import {
  changeLines,
  changeParagraphs,
  selectedTargets,
  textLookOf,
} from '#pages/slides/typing/text-format.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { levelsOf, lineOnLevel } from '#pptx/edit/text/paragraphs/other-level.ts';
import { tr } from '#types/tr.ts';
import { openParagraphDialog } from './paragraph-dialog.tsx';

const spacings = [1, 1.5, 2, 2.5, 3];
export const spacingCommands = spacings.map(lines => `spacing.${lines}`);

const bullets: readonly (readonly [string, string, string])[] = [
  ['•', 'Arial', tr('Filled Round Bullets')],
  ['o', 'Courier New', tr('Hollow Round Bullets')],
  ['▪', 'Arial', tr('Filled Square Bullets')],
  ['–', 'Arial', tr('Dash Bullets')],
  ['✓', 'Segoe UI Symbol', tr('Checkmark Bullets')],
];
export const bulletCommands = bullets.map((_, index) => `list.bullet${index}`);

const schemes: readonly (readonly [string, string])[] = [
  ['arabicPeriod', '1. 2. 3.'],
  ['arabicParenR', '1) 2) 3)'],
  ['romanUcPeriod', 'I. II. III.'],
  ['alphaUcPeriod', 'A. B. C.'],
  ['alphaLcParenR', 'a) b) c)'],
  ['alphaLcPeriod', 'a. b. c.'],
  ['romanLcPeriod', 'i. ii. iii.'],
];
export const numberCommands = schemes.map(([scheme]) => `list.${scheme}`);

/** Each level stands so far from the one above. */
const levelStep = 48;

/** How far the text of an item stands from the bullet or number before it: large numbers need more room. */
const hangingOf = ({ fontSize = 18 }: SlideTextLine, isNumber: boolean): number =>
  fontSize >= 20 ? (isNumber ? 54 : 36) : isNumber ? 36 : 30;

const isItem = ({ bulletChar, bulletNumberingFormat, bulletImageData }: SlideTextLine): boolean =>
  Boolean(bulletChar ?? bulletNumberingFormat ?? bulletImageData);

const noBullet = {
  bulletChar: undefined,
  bulletFont: undefined,
  bulletNumberingFormat: undefined,
  bulletNumberingStartAt: undefined,
  bulletNumberText: undefined,
  bulletImageData: undefined,
  bulletImageRId: undefined,
} as const;

type Change = ReturnType<ParagraphChange>;

/** A list item hangs by its bullet; one that hung already keeps its place, unless a number needs more room. */
function asItem(line: SlideTextLine, look: Change): Change {
  const { marginLeftPx = 0, indentPx = 0, level } = line;
  const hanging = hangingOf(line, look.bulletNumberingFormat !== undefined);
  const isEnough = indentPx <= (look.bulletNumberingFormat ? -hanging : -1);
  const start = indentPx < 0 ? marginLeftPx + indentPx : Math.max(marginLeftPx, level * levelStep);
  return {
    ...(noBullet as Change),
    ...look,
    ...(!isEnough && { marginLeftPx: start + hanging, indentPx: -hanging }),
  };
}

function asPlain({ marginLeftPx = 0, indentPx = 0 }: SlideTextLine): Change {
  return { ...(noBullet as Change), marginLeftPx: Math.max(0, marginLeftPx + indentPx), indentPx: 0 };
}

/** Moves the selected paragraphs a level further in or out, where they look as text does there. */
function moveLevel(view: SlidesView, name: string, by: 1 | -1): void {
  changeLines(view, name, (line, { shape }) => {
    const level = Math.min(8, Math.max(0, line.level + by));
    const moved = lineOnLevel(line, level, levelsOf(shape, [line]));
    const { marginLeftPx = 0 } = line;
    // Lists outside placeholders often have the margin of their own that their first bullet brought.
    return level === line.level || moved.marginLeftPx !== line.marginLeftPx
      ? moved
      : { ...moved, marginLeftPx: Math.max(0, marginLeftPx + by * levelStep) };
  });
}

/** Changes how text lies in the selected shapes. */
function changeBodies(view: SlidesView, name: string, updates: ShapeUpdate): void {
  const { slide } = view;
  const open = view.typing.open;
  const targets = open ? [open] : selectedTargets(view);
  if (!slide) return;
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
  const shapes = targets
    .filter(({ cell }) => !cell)
    .map(({ shape }): DeckOperation => {
      return { type: 'shape.update', slideIndex: slide.index, shapeId: String(shape.id), updates };
    });
  void view.edit(name, [...shapes, ...cells]);
}

export const paragraphCommands: CommandArea = view => {
  const paragraph = textLookOf(view)?.paragraph;
  const enabled = paragraph !== undefined && !view.readOnly;
  const set = (name: string, change: ParagraphChange) => changeParagraphs(view, name, change);
  const current: TextAlign = paragraph?.align ?? paragraph?.inheritedAlign ?? 'left';
  const align = (value: TextAlign, label: string, icon: string, shortcut: string) =>
    command(`align.${value}`, label, () => set(label, () => ({ align: value })), {
      icon,
      shortcut,
      enabled,
      checked: current === value,
    });
  const hasBullet = paragraph?.bulletChar !== undefined;
  const hasNumber = paragraph?.bulletNumberingFormat !== undefined;
  const bullet = (char: string, bulletFont: string) => (line: SlideTextLine) =>
    asItem(line, { bulletChar: char, bulletFont });
  const number = (scheme: string) => (line: SlideTextLine) =>
    asItem(line, { bulletNumberingFormat: scheme, bulletFont: '+mj-lt' });
  const shape = view.typing.open?.shape ?? view.selected[0];
  const anchor = (value: 'top' | 'middle' | 'bottom', label: string, icon: string) =>
    command(`anchor.${value}`, label, () => changeBodies(view, tr('Align Text'), { verticalAlign: value }), {
      icon,
      enabled,
      checked: (shape?.verticalAlign ?? 'top') === value,
    });
  const columns = (count: number, label: string) =>
    command(`columns.${count}`, label, () => changeBodies(view, tr('Columns'), { textColumnCount: count }), {
      enabled: enabled && !shape?.tableData,
      checked: (shape?.textColumnCount ?? 1) === count,
    });
  const direction = (value: string, label: string) =>
    command(
      `direction.${value}`,
      label,
      () => changeBodies(view, tr('Text Direction'), { textDirection: value }),
      { enabled: enabled && !shape?.tableData, checked: (shape?.textDirection ?? 'horz') === value },
    );
  const fit = (value: 'NONE' | 'TEXT_TO_FIT_SHAPE' | 'SHAPE_TO_FIT_TEXT', label: string) =>
    command(`fit.${value}`, label, () => changeBodies(view, tr('Fit Text'), { autoSize: value }), {
      enabled: enabled && !shape?.tableData,
      checked: (shape?.autoSize ?? 'NONE') === value,
    });
  return [
    align('left', tr('Align Left'), 'TextAlignLeft', 'Mod+L'),
    align('center', tr('Center'), 'TextAlignCenter', 'Mod+E'),
    align('right', tr('Align Right'), 'TextAlignRight', 'Mod+R'),
    align('justify', tr('Justify'), 'TextAlignJustify', 'Mod+J'),
    command(
      'list.bullet',
      tr('Bullets'),
      () => set(tr('Bullets'), hasBullet ? asPlain : bullet('•', 'Arial')),
      {
        icon: 'TextBulletList',
        enabled,
        checked: hasBullet,
      },
    ),
    command(
      'list.number',
      tr('Numbering'),
      () => set(tr('Numbering'), hasNumber ? asPlain : number('arabicPeriod')),
      { icon: 'TextNumberListLtr', enabled, checked: hasNumber },
    ),
    command('text.ltr', tr('Left-to-Right'), () => set(tr('Left-to-Right'), () => ({ rtl: false })), {
      icon: 'TextParagraphDirectionRight',
      enabled,
      checked: paragraph !== undefined && paragraph.rtl !== true,
    }),
    command('text.rtl', tr('Right-to-Left'), () => set(tr('Right-to-Left'), () => ({ rtl: true })), {
      icon: 'TextParagraphDirectionLeft',
      enabled,
      checked: paragraph?.rtl === true,
    }),
    ...bullets.map(([char, font, label], index) =>
      command(`list.bullet${index}`, label, () => set(tr('Bullets'), bullet(char, font)), {
        enabled,
        checked: paragraph?.bulletChar === char,
      }),
    ),
    ...schemes.map(([scheme, label]) =>
      command(`list.${scheme}`, label, () => set(tr('Numbering'), number(scheme)), {
        enabled,
        checked: paragraph?.bulletNumberingFormat === scheme,
      }),
    ),
    command('list.demote', tr('Increase List Level'), () => moveLevel(view, tr('Increase List Level'), 1), {
      icon: 'TextIndentIncrease',
      enabled,
      shortcut: 'Alt+Shift+ArrowRight',
    }),
    command('list.promote', tr('Decrease List Level'), () => moveLevel(view, tr('Decrease List Level'), -1), {
      icon: 'TextIndentDecrease',
      enabled: enabled && (paragraph.level > 0 || isItem(paragraph)),
      shortcut: 'Alt+Shift+ArrowLeft',
    }),
    ...spacings.map(lines =>
      command(
        `spacing.${lines}`,
        lines.toFixed(1),
        () =>
          set(
            tr('Line Spacing'),
            () => ({ lineSpacingPct: lines * 100, lineSpacingPt: undefined }) as Change,
          ),
        { enabled, checked: (paragraph?.lineSpacingPct ?? 100) === lines * 100 },
      ),
    ),
    command('text.paragraph', tr('Paragraph…'), () => openParagraphDialog(view), {
      icon: 'TextParagraph',
      enabled,
    }),
    anchor('top', tr('Align Top'), 'AlignTop'),
    anchor('middle', tr('Align Middle'), 'AlignCenterVertical'),
    anchor('bottom', tr('Align Bottom'), 'AlignBottom'),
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
  ];
};
