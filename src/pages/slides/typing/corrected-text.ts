// What becomes of typed text: its slips are put right, and a dash or number at the beginning of a paragraph starts a list.

import type { CharacterLook, ParagraphLook, SlideTextLine } from '#drawing/model/text.ts';
import { region } from '#pages/shared/settings/settings.ts';
import type { correctionOf } from '#pages/shared/typing/corrections.ts';
import { asItem, isItem, usualItems } from '#pptx/edit/text/paragraphs/list-items.ts';
import { formatCharacters, lineOf, runsBetween } from '#pptx/edit/text/runs/line-runs.ts';
import { completeAddress } from '#types/complete-address.ts';
import { type ListMarker, listMarker } from '#types/list-marker.ts';
import { tr } from '#types/tr.ts';
import { type EditedText, replaceLines, replaceText } from './edit-lines.ts';
import type { TextPlace } from './text-range.ts';

/**
 * What both functions below give back: the new paragraphs and the caret, with a translated name
 * for the step.
 */
interface NamedEdit extends EditedText {
  /** What undo calls it. */
  readonly name: string;
}

/** Equations and fields are no words, whatever they show. */
const wordsOf = ({ runs }: SlideTextLine): string =>
  runs
    .map(({ text, equation, fieldType }) => (equation || fieldType ? '￼'.repeat(text.length) : text))
    .join('');

/** The text with what `find` says of the words before the caret; nothing where they are right. */
export function correctedText(
  lines: readonly SlideTextLine[],
  caret: TextPlace,
  find: typeof correctionOf,
): NamedEdit | undefined {
  const { paragraph, offset } = caret;
  const line = lines[paragraph]!;
  const typed = wordsOf(line).slice(0, offset);
  // The character just before the caret decides the language; the region of the settings steps in
  // where its run names none.
  const language = runsBetween(line, offset - 1, offset)[0]?.lang ?? region();
  // The nearest paragraph above that isn't empty goes along as context.
  const above = lines.slice(0, paragraph).findLast(({ text }) => text !== '')?.text;
  const found = find(typed, language, above);
  if (!found) return undefined;
  const [start, end] = [found.from, found.to].map(offset => ({ paragraph, offset })) as [
    TextPlace,
    TextPlace,
  ];
  const old = runsBetween(line, found.from, found.to);
  // A find without a text is an address to be linked. One that has a link in any part of it is
  // left alone, so that link isn't overwritten.
  if (found.text === undefined) {
    if (old.some(({ hyperlink }) => hyperlink)) return undefined;
    const url = completeAddress(typed.slice(found.from, found.to));
    const link = { hyperlink: { kind: 'url', url } } as Partial<CharacterLook>;
    const linked = formatCharacters(lines, { start, end }, () => link);
    // Linking changes no letters, so the caret stays.
    return { name: tr('Automatic Link'), lines: linked, caret };
  }
  // The first run of the old word lends its look to the whole new one, even if the word had
  // several looks.
  const inserted = lineOf(line, [{ ...old[0]!, text: found.text }]);
  const { lines: next } = replaceLines(lines, { anchor: start, focus: end }, [inserted]);
  // The caret moves by the difference in length: “teh” to “the” leaves it at 8, while five letters
  // in the place of three would take it from 8 to 10. A shorter word moves it back.
  const longer = found.text.length - (found.to - found.from);
  return { name: tr('Automatic Correction'), lines: next, caret: { paragraph, offset: offset + longer } };
}

/**
 * Keyed by the `look` of a bullet marker. Each look that `listMarker` can give needs an entry,
 * since `lookOf` reads it without a check.
 */
const bullets: Readonly<Record<string, ParagraphLook>> = {
  bullet: usualItems.bullet,
  dash: { bulletChar: '–', bulletFont: 'Arial' },
  arrow: { bulletChar: '➢', bulletFont: 'Segoe UI Symbol' },
};

/**
 * First halves of the numbering formats; `lookOf` adds the signs around the number.
 */
const numbers = {
  decimal: 'arabic',
  lowerLetter: 'alphaLc',
  upperLetter: 'alphaUc',
  lowerRoman: 'romanLc',
  upperRoman: 'romanUc',
} as const;

function lookOf(marker: ListMarker): ParagraphLook {
  if (marker.kind === 'bullet') return bullets[marker.look]!;
  const { format, open, end, start } = marker;
  // An opening parenthesis counts before the closing sign: “(a)” gives `alphaLcParenBoth`, “a)”
  // `alphaLcParenR` and “3.” `arabicPeriod`.
  const signs = open ? 'ParenBoth' : end === ')' ? 'ParenR' : 'Period';
  return {
    ...usualItems.number,
    bulletNumberingFormat: `${numbers[format]}${signs}`,
    ...(start > 1 && { bulletNumberingStartAt: start }),
  };
}

/** The paragraph as a list item, when a blank was just typed behind what stands for one. */
export function listFromMarker(lines: readonly SlideTextLine[], caret: TextPlace): NamedEdit | undefined {
  const { paragraph, offset } = caret;
  const line = lines[paragraph]!;
  const typed = line.text.slice(0, offset);
  const language = runsBetween(line, offset - 1, offset)[0]?.lang ?? region();
  // The blank sets it off but is no part of the marker: “3. ” is asked for as “3.”. A paragraph
  // that is a list item already isn't turned into one again.
  const marker = typed.endsWith(' ') && !isItem(line) ? listMarker(typed.slice(0, -1), language) : undefined;
  if (!marker) return undefined;
  const start = { paragraph, offset: 0 };
  // Marker and blank go, and what stood behind them stays. No paragraph is added or removed, so
  // `paragraph` still points to the same one, and the caret ends at its beginning.
  const { lines: left } = replaceText(lines, { anchor: start, focus: caret }, '');
  const item = asItem(left[paragraph]!, lookOf(marker));
  return { name: tr('Automatic List'), lines: left.with(paragraph, item), caret: start };
}
