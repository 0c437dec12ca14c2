// How text looks: what Word answers to the commands that all editors have for it.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import type { TextLook } from '#docx/edit/format/text-look.ts';
import { chartLetters } from '#pages/charts/elements/chart-letters.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FontLook, LetterSource } from '#pages/shared/commands/font-commands.ts';
import { diagramLetters } from '#pages/shared/diagrams/diagram-letters.ts';
import { apply, editable } from '#pages/word/commands/command-list.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/** The sizes that growing and shrinking go through. */
const sizes = [8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72];
/**
 * Used where neither the text nor an equation tells its size; growing then leads to 12 and
 * shrinking to 10.5.
 */
const usualSize = 11;

const scripts = { baseline: 'none', subscript: 'sub', superscript: 'super' } as const;

/**
 * Size and family are left out when undefined, so that `size` is absent and not an empty entry.
 * What remains in `text` supplies the highlight and the vertical alignment.
 */
const fontOf = ({ size, family, bold, italic, underline, strike, color, ...text }: TextFormat): FontLook => ({
  ...(size !== undefined && { size }),
  ...(family !== undefined && { family }),
  bold,
  italic,
  underline,
  strike,
  color,
  highlight: text.highlight,
  script: scripts[text.verticalAlign],
});

/**
 * Doubling, rounding and halving brings a size to the nearest half point, the finest step a
 * document stores: 10.3 becomes 20.6, then 21, then 10.5. Afterwards it is held between 1 and
 * 1638.
 */
const sizeInReach = (points: number) => Math.min(Math.max(Math.round(points * 2) / 2, 1), 1638);

/** The change as the engine takes it, and what the ribbon shows until text is typed that has it. */
function chosen({
  size,
  underline,
  script,
  color,
  highlight,
  ...same
}: FontLook): readonly [TextLook, Partial<TextFormat>] {
  // The first key that is set decides and the rest are ignored, so a look is expected to carry one
  // change. Bold, italic, strike and family need no translation and fall through to the last line.
  if (size !== undefined) return [{ size: sizeInReach(size) }, { size: sizeInReach(size) }];
  if (underline !== undefined) return [{ underline: underline ? 'single' : 'none' }, { underline }];
  // The engine gets the whole value; the ribbon gets what follows the last colon, or everything if
  // there is no colon.
  if (color !== undefined) return [{ color }, { color: color.split(':').at(-1)! }];
  if (highlight !== undefined) return [{ highlight }, { highlight }];
  if (script === 'sub') return [{ subscript: true }, { verticalAlign: 'subscript' }];
  if (script === 'super') return [{ superscript: true }, { verticalAlign: 'superscript' }];
  if (script === 'none') return [{ superscript: false }, { verticalAlign: 'baseline' }];
  return [same, same];
}

export function fontSource(view: WordWriting): LetterSource {
  // Charts are asked first, then diagrams. If either has letters to offer, its source replaces the
  // one for the document's text entirely.
  const letters = chartLetters(view.objects.charts) ?? diagramLetters(view.objects.diagrams);
  if (letters) return letters;
  const { equations } = view;
  // The letters of an equation go over those of the surrounding text, so the order of the spreads
  // matters.
  const font = { ...fontOf(view.format.now.text), ...equations.letters };
  const { size = usualSize } = font;
  const change = (look: FontLook) => {
    const [changes, shown] = chosen(look);
    // The equation gets the change first. Only if it doesn't take it is the document's text
    // formatted, so one choice never changes both.
    if (!equations.format(changes)) view.format.choose(changes, shown);
  };
  // The next listed size above the current one: 13 leads to 14. Beyond the list it goes on by
  // tens, from 72 to 82; below the list, smaller goes by single points, from 8 to 7.
  const larger = () => sizes.find(each => each > size) ?? size + 10;
  const smaller = () => sizes.findLast(each => each < size) ?? size - 1;
  return {
    enabled: view.mayEdit,
    font,
    change: (_step, look) => change(look),
    // Resizing goes through the same `change` as a chosen size, so equations get it too and
    // sizeInReach keeps it within its limits.
    resize: by => change({ size: by > 0 ? larger() : smaller() }),
    clear: () => view.apply({ op: 'clear_formatting', what: 'all' }),
    changeCase: to => view.apply({ op: 'change_case', to }),
  };
}

export const characterStyleCommands = commandTable(editable, [
  {
    id: 'font.plain',
    label: tr('No Character Style'),
    run: apply({ op: 'format_text', characterStyle: '' }),
  },
]);
