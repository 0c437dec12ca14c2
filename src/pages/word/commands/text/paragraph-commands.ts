// How paragraphs are set: alignment, indents, spacing, styles, and where they stand among others.

import type { FormatAt } from '#docx/edit/format/format-at.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { ParagraphLook } from '#docx/edit/format/paragraph-look.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { AlignSource, ListSource } from '#pages/shared/commands/paragraph-commands.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { apply } from '#pages/word/commands/command-list.ts';
import { openParagraphDialog, openTabs } from '#pages/word/dialogs/paragraph-dialogs.ts';
import { openModifyStyle, openNewStyle } from '#pages/word/dialogs/style-dialog.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { seenAlignment, turnedSide } from './seen-alignment.ts';

type ParagraphNow = FormatAt['paragraph'];

/**
 * Each number is a multiple of a single line and also ends the command's id, as in `spacing.1.15`.
 * The keys below are looked up by the same number, and spacings without an entry have no shortcut.
 */
const spacings = [1, 1.15, 1.5, 2, 2.5, 3];
const spacingKeys = new Map([
  [1, 'Mod+1'],
  [1.5, 'Mod+5'],
  [2, 'Mod+2'],
]);
export const spacingCommands = [
  ...spacings.map(lines => `spacing.${lines}`),
  'spacing.before',
  'spacing.after',
];

/** How far a click on the indent buttons moves, in points. */
const indentStep = 36;

const set = (view: WordWriting, look: ParagraphLook) => view.apply({ op: 'format_paragraphs', ...look });

export function alignSource(view: WordWriting): AlignSource {
  const { paragraph } = view.format.now;
  // Without a paragraph format there is no alignment to show, and the ribbon falls back to 'left'.
  const seen = paragraph ? seenAlignment(paragraph) : 'left';
  return {
    enabled: view.mayEdit,
    align: seen === 'both' ? 'justify' : seen,
    // The ribbon says 'justify' where the edit says 'both', so the name is translated here and
    // back again above. The side also passes through turnedSide with the paragraph's direction,
    // just as the shown one comes from seenAlignment; the two have to stay in step.
    setAlign: (_step, align) =>
      set(view, { align: turnedSide(align === 'justify' ? 'both' : align, paragraph?.bidi) }),
  };
}

export function listSource(view: WordWriting): ListSource {
  const { listFormat } = view.format.now.list;
  // Every list format other than 'bullet' counts as a number, letters and Roman numerals included;
  // no format means no list.
  return {
    enabled: view.mayEdit,
    list: listFormat === undefined ? undefined : listFormat === 'bullet' ? 'bullet' : 'number',
    toggleList: list => view.apply({ op: 'toggle_list', list }),
  };
}

function paragraphFacts(view: WordWriting) {
  const { paragraph, list } = view.format.now;
  const isInTable = tableAt(view.session.document, view.selection.focus.paragraph) !== undefined;
  const isList = list.listFormat !== undefined;
  return { view, paragraph, isList, isInTable, enabled: view.mayEdit };
}

type Row = CommandRow<ReturnType<typeof paragraphFacts>>;

/** In a table whole rows move. */
const shift = (to: 'up' | 'down', label: string, rowLabel: string, shortcut: string): Row => ({
  id: `paragraph.${to}`,
  label,
  shortcut,
  now: ({ isInTable }) => (isInTable ? { label: rowLabel } : {}),
  // The label and the edit depend on the same fact, so what the command says is what it moves.
  run: ({ view, isInTable }) => view.apply({ op: isInTable ? 'move_rows' : 'move_paragraphs', to }),
});

/** A heading moves with all that stands below it. */
const moveSection = (to: 'up' | 'down', label: string, shortcut: string): Row => ({
  id: `section.${to}`,
  label,
  shortcut,
  // Compared with undefined because the highest heading has level 0, which a plain truth test
  // would take for no heading.
  now: ({ enabled, paragraph }) => ({ enabled: enabled && paragraph?.outlineLevel !== undefined }),
  run: apply({ op: 'move_section', to }),
});

function hang(view: WordWriting, paragraph: ParagraphNow, by: 1 | -1): void {
  const { left = 0, firstLine = 0 } = paragraph ?? {};
  const hanging = Math.max(0, by * indentStep - Math.min(firstLine, 0));
  set(view, { left: Math.max(0, left + by * indentStep), firstLine: -hanging });
}

/** A level up or down, between headings and text. */
function moveInOutline(view: WordWriting, paragraph: ParagraphNow, by: 1 | -1): void {
  // Text without a level becomes Heading1 either way: promoting counts 1 - 1 and demoting -1 + 1,
  // both 0.
  const level = (paragraph?.outlineLevel ?? (by < 0 ? 1 : -1)) + by;
  // Levels run from 0 to 8 and style names from 1 to 9, so level 1 applies Heading2. Promoting a
  // Heading1 gives -1 and demoting a Heading9 gives 9; both do nothing.
  if (level >= 0 && level <= 8) view.apply({ op: 'apply_style', style: `Heading${level + 1}` });
}

const outline = (id: string, label: string, shortcut: string, by: 1 | -1): Row => ({
  id: `outline.${id}`,
  label,
  shortcut,
  // In a list the same keys change the list level, even if the paragraph is also a heading.
  run: ({ view, paragraph, isList }) =>
    isList
      ? view.apply({ op: 'move_list_level', to: by > 0 ? 'in' : 'out' })
      : moveInOutline(view, paragraph, by),
});

/** Room above or below comes at one click and goes at the next. */
const room = (side: 'before' | 'after', usual: number, add: string, remove: string): Row => ({
  id: `spacing.${side}`,
  label: add,
  // Zero and undefined both count as no room, so the label offers to add it. Any other amount, not
  // just the usual one, offers removal and is set to 0.
  now: ({ paragraph }) => (paragraph?.[side] ? { label: remove } : {}),
  run: ({ view, paragraph }) => set(view, { [side]: paragraph?.[side] ? 0 : usual }),
});

const writes = (id: string, label: string, icon: string, rightToLeft: boolean): Row => ({
  id: `text.${id}`,
  label,
  icon,
  // A paragraph that says nothing of its direction counts as left-to-right. Without a paragraph
  // format neither direction is checked.
  now: ({ paragraph }) => ({ checked: paragraph !== undefined && (paragraph.bidi === true) === rightToLeft }),
  run: ({ view }) => set(view, { rightToLeft }),
});

export const paragraphCommands = commandTable(paragraphFacts, [
  writes('ltr', tr('Left-to-Right'), 'TextParagraphDirectionRight', false),
  writes('rtl', tr('Right-to-Left'), 'TextParagraphDirectionLeft', true),
  {
    id: 'indent.more',
    label: tr('Increase Indent'),
    icon: 'TextIndentIncrease',
    shortcut: 'Mod+M',
    run: apply({ op: 'indent', to: 'in' }),
  },
  {
    id: 'indent.less',
    label: tr('Decrease Indent'),
    icon: 'TextIndentDecrease',
    shortcut: 'Mod+Shift+M',
    run: apply({ op: 'indent', to: 'out' }),
  },
  {
    id: 'indent.hang',
    label: tr('Hanging Indent'),
    shortcut: 'Mod+T',
    run: ({ view, paragraph }) => hang(view, paragraph, 1),
  },
  {
    id: 'indent.unhang',
    label: tr('Reduce Hanging Indent'),
    shortcut: 'Mod+Shift+T',
    run: ({ view, paragraph }) => hang(view, paragraph, -1),
  },
  shift('up', tr('Move Paragraph Up'), tr('Move Rows Up'), 'Alt+Shift+ArrowUp'),
  shift('down', tr('Move Paragraph Down'), tr('Move Rows Down'), 'Alt+Shift+ArrowDown'),
  moveSection('up', tr('Move Section Up'), 'Alt+Shift+PageUp'),
  moveSection('down', tr('Move Section Down'), 'Alt+Shift+PageDown'),
  outline('promote', tr('Promote'), 'Alt+Shift+ArrowLeft', -1),
  outline('demote', tr('Demote'), 'Alt+Shift+ArrowRight', 1),
  ...spacings.map(
    (lines): Row => ({
      id: `spacing.${lines}`,
      // A getter, so that the number is written for the region in force when the label is read and
      // not when the module loads: 1.5 may appear as "1,5". One decimal is always shown, so 2
      // reads "2.0".
      get label() {
        return lines.toLocaleString(region(), { minimumFractionDigits: 1 });
      },
      shortcut: spacingKeys.get(lines),
      // With the 'auto' rule a line is measured in 240ths, so 276 is 1.15. Under other rules the
      // number is a height and mustn't be compared. The tolerance absorbs rounding in the stored
      // value.
      now: ({ paragraph }) => ({
        checked: paragraph?.lineRule === 'auto' && Math.abs(paragraph.line / 240 - lines) < 0.01,
      }),
      run: ({ view }) => set(view, { lines }),
    }),
  ),
  room('before', 12, tr('Add Space Before Paragraph'), tr('Remove Space Before Paragraph')),
  room('after', 8, tr('Add Space After Paragraph'), tr('Remove Space After Paragraph')),
  {
    id: 'paragraph.dialog',
    label: tr('Paragraph…'),
    icon: 'TextParagraphDirection',
    // The command is off without a paragraph format, and the assertion in `run` relies on that.
    // Tabs below follow the same rule.
    now: ({ enabled, paragraph }) => ({ enabled: enabled && paragraph !== undefined }),
    run: ({ view, paragraph }) => openParagraphDialog(view, paragraph!),
  },
  {
    id: 'paragraph.tabs',
    label: tr('Tabs…'),
    icon: 'KeyboardTab',
    now: ({ enabled, paragraph }) => ({ enabled: enabled && paragraph !== undefined }),
    run: ({ view, paragraph }) => openTabs(view, paragraph!),
  },
  {
    id: 'paragraph.reset',
    label: tr('Reset Paragraph'),
    icon: 'TextClearFormatting',
    run: apply({ op: 'clear_formatting', what: 'paragraphs' }),
  },
  {
    id: 'paragraph.shading',
    label: tr('Shading'),
    icon: 'PaintBucket',
    now: ({ paragraph }) => ({ value: paragraph?.shading ?? 'none' }),
    // Only the part after the last colon is stored. `||` also catches an empty string, so a
    // missing or empty color both become 'none', the value shown for a paragraph without shading.
    run: ({ view }, color) => set(view, { shading: color?.split(':').at(-1) || 'none' }),
  },
  {
    id: 'paragraph.keepNext',
    label: tr('Keep with Next'),
    icon: 'ArrowBetweenDown',
    now: ({ paragraph }) => ({ checked: paragraph?.keepNext === true }),
    // Comparing with true makes an undefined setting count as off, so the first choice turns it
    // on.
    run: ({ view, paragraph }) => set(view, { keepNext: paragraph?.keepNext !== true }),
  },
  {
    id: 'paragraph.pageBreakBefore',
    label: tr('Page Break Before'),
    icon: 'DocumentPageBreak',
    now: ({ paragraph }) => ({ checked: paragraph?.pageBreakBefore === true }),
    run: ({ view, paragraph }) => set(view, { pageBreakBefore: paragraph?.pageBreakBefore !== true }),
  },
]);

export const styleCommands = commandTable(
  (view: WordWriting) => {
    const { paragraph, textStyle } = view.format.now;
    // A character style on the text comes before the paragraph's style, so modifying, updating or
    // deleting applies to the more particular one.
    const style = textStyle ?? paragraph?.styleId;
    const usual = stylesOf(view.session.document.model).defaultParagraphStyle ?? 'Normal';
    // `style` may be undefined and is what the style box shows; `named` always has a value, for
    // commands that need a style to work on.
    return { view, style, named: style ?? usual, enabled: view.mayEdit };
  },
  [
    { id: 'style.create', label: tr('New Style…'), run: ({ view }) => openNewStyle(view) },
    {
      id: 'style.modify',
      label: tr('Modify Style…'),
      // A style passed with the call wins; otherwise the one at the selection is used. Updating
      // and deleting choose in the same way.
      run: ({ view, named }, style = named) => openModifyStyle(view, style),
    },
    {
      id: 'style.update',
      label: tr('Update Style to Match Selection'),
      run: ({ view, named }, style = named) => view.apply({ op: 'update_style', style }),
    },
    {
      id: 'style.delete',
      label: tr('Delete Style'),
      run: ({ view, named }, style = named) => view.apply({ op: 'delete_style', style }),
    },
    {
      id: 'style.apply',
      label: tr('Styles'),
      now: ({ style = '' }) => ({ value: style }),
      // An empty choice applies 'Normal' too, hence `||` and not `??`.
      run: ({ view }, style) => view.apply({ op: 'apply_style', style: style || 'Normal' }),
    },
    ...[1, 2, 3].map(level => ({
      id: `style.heading${level}`,
      label: tr('Heading {level}', { level }),
      shortcut: `Mod+Alt+${level}`,
      run: apply({ op: 'apply_style', style: `Heading${level}` }),
    })),
    {
      id: 'style.normal',
      label: tr('Normal ¦style'),
      shortcut: 'Mod+Shift+N',
      run: apply({ op: 'apply_style', style: 'Normal' }),
    },
  ],
);
