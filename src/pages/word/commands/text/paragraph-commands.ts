// How paragraphs are set: alignment, indents, spacing, lists, styles.
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { Alignment } from '#docx/edit/format/paragraph-changes.ts';
import type { ParagraphLook } from '#docx/edit/format/paragraph-look.ts';
import type { ListKind } from '#docx/edit/lists/new-list.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { openParagraphDialog, openTabs } from '#pages/word/dialogs/paragraph-dialogs.ts';
import { openModifyStyle, openNewStyle } from '#pages/word/dialogs/style-dialog.ts';
import { tr } from '#types/tr.ts';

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

export const paragraphCommands: CommandArea = (view, { paragraph, list }) => {
  const enabled = !view.readOnly;
  const set = (look: ParagraphLook) => view.apply({ op: 'format_paragraphs', ...look });
  const isList = list.listFormat !== undefined;
  const isInTable = tableAt(view.session.document, view.selection.focus.paragraph) !== undefined;
  const shift = (to: 'up' | 'down', label: string, rowLabel: string, shortcut: string) => {
    const shown = isInTable ? rowLabel : label;
    const op = isInTable ? 'move_rows' : 'move_paragraphs';
    return command(`paragraph.${to}`, shown, () => view.apply({ op, to }), { shortcut, enabled });
  };
  const section = (to: 'up' | 'down', label: string, shortcut: string) =>
    command(`section.${to}`, label, () => view.apply({ op: 'move_section', to }), {
      shortcut,
      enabled: enabled && paragraph?.outlineLevel !== undefined,
    });
  const current: Alignment =
    paragraph?.justify === true
      ? 'both'
      : paragraph?.align === 'center' || paragraph?.align === 'right'
        ? paragraph.align
        : 'left';
  const align = (value: Alignment, label: string, icon: string, shortcut: string) =>
    command(`align.${value === 'both' ? 'justify' : value}`, label, () => set({ align: value }), {
      icon,
      shortcut,
      enabled,
      checked: current === value,
    });
  const lists = (kind: ListKind, label: string, icon: string) =>
    command(`list.${kind}`, label, () => view.apply({ op: 'toggle_list', list: kind }), {
      icon,
      ...(kind === 'bullet' && { shortcut: 'Mod+Shift+L' }),
      enabled,
      checked: kind !== 'outline' && isList && (list.listFormat === 'bullet') === (kind === 'bullet'),
    });
  const move = (by: 1 | -1) => view.apply({ op: 'indent', to: by > 0 ? 'in' : 'out' });
  const hang = (by: 1 | -1) => {
    const { left = 0, firstLine = 0 } = paragraph ?? {};
    const hanging = Math.max(0, by * indentStep - Math.min(firstLine, 0));
    set({ left: Math.max(0, left + by * indentStep), firstLine: -hanging });
  };
  /** A level up or down, between headings and text. */
  const outline = (by: 1 | -1) => {
    if (isList) {
      view.apply({ op: 'move_list_level', to: by > 0 ? 'in' : 'out' });
      return;
    }
    const level = (paragraph?.outlineLevel ?? (by < 0 ? 1 : -1)) + by;
    const style = level < 0 || level > 8 ? undefined : `Heading${level + 1}`;
    if (style) view.apply({ op: 'apply_style', style });
  };
  const { before = 0, after = 0 } = paragraph ?? {};
  const styleId =
    paragraph?.styleId ?? stylesOf(view.session.document.model).defaultParagraphStyle ?? 'Normal';
  const room = (side: 'before' | 'after', now: number, add: string, remove: string) =>
    command(
      `spacing.${side}`,
      now > 0 ? remove : add,
      () => set({ [side]: now > 0 ? 0 : side === 'before' ? 12 : 8 }),
      { enabled },
    );
  return [
    align('left', tr('Align Left'), 'TextAlignLeft', 'Mod+L'),
    align('center', tr('Center'), 'TextAlignCenter', 'Mod+E'),
    align('right', tr('Align Right'), 'TextAlignRight', 'Mod+R'),
    align('both', tr('Justify'), 'TextAlignJustify', 'Mod+J'),
    lists('bullet', tr('Bullets'), 'TextBulletList'),
    lists('number', tr('Numbering'), 'TextNumberListLtr'),
    lists('outline', tr('Multilevel List'), 'TextBulletListTree'),
    command('list.restart', tr('Restart at 1'), () => view.apply({ op: 'restart_list' }), {
      enabled: enabled && isList,
    }),
    command('indent.more', tr('Increase Indent'), () => move(1), {
      icon: 'TextIndentIncrease',
      shortcut: 'Mod+M',
      enabled,
    }),
    command('indent.less', tr('Decrease Indent'), () => move(-1), {
      icon: 'TextIndentDecrease',
      shortcut: 'Mod+Shift+M',
      enabled,
    }),
    command('indent.hang', tr('Hanging Indent'), () => hang(1), { shortcut: 'Mod+T', enabled }),
    command('indent.unhang', tr('Reduce Hanging Indent'), () => hang(-1), {
      shortcut: 'Mod+Shift+T',
      enabled,
    }),
    shift('up', tr('Move Paragraph Up'), tr('Move Rows Up'), 'Alt+Shift+ArrowUp'),
    shift('down', tr('Move Paragraph Down'), tr('Move Rows Down'), 'Alt+Shift+ArrowDown'),
    section('up', tr('Move Section Up'), 'Alt+Shift+PageUp'),
    section('down', tr('Move Section Down'), 'Alt+Shift+PageDown'),
    command('outline.promote', tr('Promote'), () => outline(-1), {
      shortcut: 'Alt+Shift+ArrowLeft',
      enabled,
    }),
    command('outline.demote', tr('Demote'), () => outline(1), { shortcut: 'Alt+Shift+ArrowRight', enabled }),
    ...spacings.map(lines =>
      command(`spacing.${lines}`, lines.toFixed(lines === 1.15 ? 2 : 1), () => set({ lines }), {
        enabled,
        ...(spacingKeys.has(lines) && { shortcut: spacingKeys.get(lines)! }),
        checked: paragraph?.lineRule === 'auto' && Math.abs(paragraph.line / 240 - lines) < 0.01,
      }),
    ),
    room('before', before, tr('Add Space Before Paragraph'), tr('Remove Space Before Paragraph')),
    room('after', after, tr('Add Space After Paragraph'), tr('Remove Space After Paragraph')),
    command(
      'paragraph.dialog',
      tr('Paragraph…'),
      () => {
        if (paragraph) openParagraphDialog(view, paragraph);
      },
      { icon: 'TextParagraphDirection', enabled: enabled && paragraph !== undefined },
    ),
    command(
      'paragraph.tabs',
      tr('Tabs…'),
      () => {
        if (paragraph) openTabs(view, paragraph);
      },
      { icon: 'KeyboardTab', enabled: enabled && paragraph !== undefined },
    ),
    command(
      'paragraph.reset',
      tr('Reset Paragraph'),
      () => view.apply({ op: 'clear_formatting', what: 'paragraphs' }),
      { icon: 'TextClearFormatting', enabled },
    ),
    command('style.create', tr('New Style…'), () => openNewStyle(view), { enabled }),
    command('style.modify', tr('Modify Style…'), id => openModifyStyle(view, id ?? styleId), { enabled }),
    command(
      'style.update',
      tr('Update Style to Match Selection'),
      id => view.apply({ op: 'update_style', style: id ?? styleId }),
      { enabled },
    ),
    command(
      'paragraph.shading',
      tr('Shading'),
      value => {
        set({ shading: !value || value === 'none' ? 'none' : value.split(':').at(-1)! });
      },
      { icon: 'PaintBucket', enabled, value: paragraph?.shading ?? 'none' },
    ),
    command(
      'paragraph.keepNext',
      tr('Keep with Next'),
      () => set({ keepNext: paragraph?.keepNext !== true }),
      { icon: 'ArrowBetweenDown', enabled, checked: paragraph?.keepNext === true },
    ),
    command(
      'paragraph.pageBreakBefore',
      tr('Page Break Before'),
      () => set({ pageBreakBefore: paragraph?.pageBreakBefore !== true }),
      { icon: 'DocumentPageBreak', enabled, checked: paragraph?.pageBreakBefore === true },
    ),
    command('style.apply', tr('Styles'), id => view.apply({ op: 'apply_style', style: id || 'Normal' }), {
      enabled,
      value: paragraph?.styleId ?? '',
    }),
    ...[1, 2, 3].map(level =>
      command(
        `style.heading${level}`,
        tr('Heading {level}', { level }),
        () => view.apply({ op: 'apply_style', style: `Heading${level}` }),
        { enabled, shortcut: `Mod+Alt+${level}` },
      ),
    ),
    command('style.normal', tr('Normal'), () => view.apply({ op: 'apply_style', style: 'Normal' }), {
      enabled,
      shortcut: 'Mod+Shift+N',
    }),
  ];
};
