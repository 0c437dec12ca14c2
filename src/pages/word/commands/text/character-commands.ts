// The Font dialog, and keys for looks that only it shows.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { formatOfFont, type TextFormat } from '#docx/edit/format/format-at.ts';
import { inheritedFont, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { TextLook } from '#docx/edit/format/text-look.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { openFontDialog } from '#pages/word/dialogs/font-dialog.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

/** What text looks like here that says nothing of itself. */
const plainLook = ({ session, selection }: WordView): TextFormat => {
  const { document } = session;
  const { style } = paragraphModel(document, selection.focus.paragraph) ?? {};
  return formatOfFont(inheritedFont(stylesOf(document.model), style?.styleId));
};

export const characterCommands: CommandArea = (view, { text }) => {
  const enabled = !view.readOnly;
  const { details, size = 11 } = text;
  const set = (id: string, label: string, shortcut: string, change: TextLook, checked?: boolean) =>
    command(`font.${id}`, label, () => view.format.choose(change, {}), {
      shortcut,
      enabled,
      ...(checked !== undefined && { checked }),
    });
  const line = (id: string, label: string, shortcut: string, kind: string) => {
    const isOn = details.underlineStyle === kind;
    return set(id, label, shortcut, { underline: isOn ? 'none' : kind }, isOn);
  };
  const effect = (id: string, label: string, shortcut: string, name: 'smallCaps' | 'caps' | 'hidden') =>
    set(id, label, shortcut, { [name]: !details[name] }, details[name]);
  return [
    command('font.dialog', tr('Font…'), () => openFontDialog(view, text), {
      icon: 'TextFont',
      shortcut: 'Mod+D',
      enabled,
    }),
    line('doubleUnderline', tr('Double Underline'), 'Mod+Shift+D', 'double'),
    line('wordUnderline', tr('Underline Words'), 'Mod+Shift+W', 'words'),
    effect('smallCaps', tr('Small Caps'), 'Mod+Shift+K', 'smallCaps'),
    effect('allCaps', tr('All Caps'), 'Mod+Shift+A', 'caps'),
    effect('hidden', tr('Hidden'), 'Mod+Shift+H', 'hidden'),
    set('pointLarger', tr('One Point Larger'), 'Mod+]', { size: Math.min(size + 1, 1638) }),
    set('pointSmaller', tr('One Point Smaller'), 'Mod+[', { size: Math.max(size - 1, 1) }),
    command(
      'font.reset',
      tr('Clear Character Formatting'),
      () => view.format.choose({ plain: true }, plainLook(view)),
      {
        shortcut: 'Mod+Space',
        enabled,
      },
    ),
    command('case.next', tr('Change Case'), () => view.apply({ op: 'change_case', to: 'next' }), {
      shortcut: 'Shift+F3',
      enabled,
    }),
  ];
};
