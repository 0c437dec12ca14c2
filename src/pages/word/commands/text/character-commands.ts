// The Font dialog, and keys for looks that only it shows.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { formatOfFont, type TextFormat } from '#docx/edit/format/format-at.ts';
import { inheritedFont, stylesOf } from '#docx/edit/format/inherited-look.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { openFontDialog } from '#pages/word/dialogs/font-dialog.ts';
import { openTextEffects } from '#pages/word/dialogs/text-effects-dialog.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/** What text looks like here that says nothing of itself. */
const plainLook = ({ session, selection }: WordWriting): TextFormat => {
  const { document } = session;
  // If the paragraph has no model, the empty object leaves `style` undefined, and the font is then
  // asked for without a style id instead of failing here.
  const { style } = paragraphModel(document, selection.focus.paragraph) ?? {};
  return formatOfFont(inheritedFont(stylesOf(document.model), style?.styleId));
};

/** Letters with these look as on a poster. */
export const textEffectCommands = [
  'font.outline',
  'font.shadow',
  'font.glow',
  'font.reflection',
  'font.effects',
  '',
  'font.noEffects',
];

/**
 * The row type is derived from what textFacts returns, so a fact added there can be used in every
 * row without another declaration.
 */
type Row = CommandRow<ReturnType<typeof textFacts>>;

function textFacts(view: WordWriting) {
  const { text } = view.format.now;
  // Where the format gives no size, 11 stands in. The point steps below then have a number to
  // count from: one point larger gives 12.
  const { details, size = 11 } = text;
  return { view, text, details, size, enabled: view.mayEdit };
}

/**
 * `kind` is the underline style that is compared and set, while `id` only names the command:
 * 'wordUnderline' sets 'words'.
 */
const underlined = (id: string, label: string, shortcut: string, kind: string): Row => ({
  id: `font.${id}`,
  label,
  shortcut,
  now: ({ details }) => ({ checked: details.underlineStyle === kind }),
  // Choosing the kind that is already there takes the underline away; any other kind is replaced.
  // On a double underline, Underline Words therefore switches to 'words' and doesn't remove the
  // line first.
  run: ({ view, details }) =>
    view.format.choose({ underline: details.underlineStyle === kind ? 'none' : kind }, {}),
});

/**
 * These names are keys twice over: of the details read from the text and of the change that is
 * sent. A new one has to exist under the same name in both.
 */
type Effect = 'smallCaps' | 'caps' | 'hidden' | 'outline' | 'shadow' | 'glow' | 'reflection';

/**
 * The id may differ from the name of the detail: 'allCaps' switches `caps`.
 */
const effect = (id: string, label: string, shortcut: string | undefined, name: Effect): Row => ({
  id: `font.${id}`,
  label,
  ...(shortcut && { shortcut }),
  now: ({ details }) => ({ checked: details[name] }),
  // A detail that is undefined counts as off, so the first choice sends true.
  run: ({ view, details }) => view.format.choose({ [name]: !details[name] }, {}),
});

export const characterCommands = commandTable(textFacts, [
  {
    id: 'font.dialog',
    label: tr('Font…'),
    icon: 'TextFont',
    shortcut: `Mod+D ${tr('Mod+Shift+F ¦keys')}`,
    run: ({ view, text }) => openFontDialog(view, text),
  },
  underlined('doubleUnderline', tr('Double Underline'), 'Mod+Shift+D', 'double'),
  underlined('wordUnderline', tr('Underline Words'), 'Mod+Shift+W', 'words'),
  effect('smallCaps', tr('Small Caps'), tr('Mod+Shift+K ¦keys'), 'smallCaps'),
  effect('allCaps', tr('All Caps'), 'Mod+Shift+A', 'caps'),
  effect('hidden', tr('Hidden'), 'Mod+Shift+H', 'hidden'),
  effect('outline', tr('Outline'), undefined, 'outline'),
  effect('shadow', tr('Shadow'), undefined, 'shadow'),
  effect('glow', tr('Glow'), undefined, 'glow'),
  effect('reflection', tr('Reflection'), undefined, 'reflection'),
  {
    id: 'font.effects',
    label: tr('Text Effects…'),
    run: ({ view, text }) => openTextEffects(view, text),
  },
  {
    id: 'font.noEffects',
    label: tr('No Text Effects'),
    // All four are switched off in one edit. Small caps, capitals, hidden text and underlines
    // aren't among them and stay.
    run: ({ view }) =>
      view.format.choose({ outline: false, shadow: false, glow: false, reflection: false }, {}),
  },
  {
    id: 'font.pointLarger',
    label: tr('One Point Larger'),
    shortcut: tr('Mod+] ¦keys'),
    // The step keeps halves, so 10.5 becomes 11.5, and it stops at 1638, the largest size that
    // Word takes. The same limit stands in sizeInReach for the ribbon's sizes and has to change
    // with it.
    run: ({ view, size }) => view.format.choose({ size: Math.min(size + 1, 1638) }, {}),
  },
  {
    id: 'font.pointSmaller',
    label: tr('One Point Smaller'),
    shortcut: tr('Mod+[ ¦keys'),
    // The floor is one point: 1.5 less one would be 0.5 and becomes 1.
    run: ({ view, size }) => view.format.choose({ size: Math.max(size - 1, 1) }, {}),
  },
  {
    id: 'font.reset',
    label: tr('Clear Character Formatting'),
    shortcut: 'Mod+Space',
    // The text loses its own formatting, so the look handed along is what the paragraph's style
    // gives. It is worked out only when the command runs, for the paragraph with the focus.
    run: ({ view }) => view.format.choose({ plain: true }, plainLook(view)),
  },
]);
