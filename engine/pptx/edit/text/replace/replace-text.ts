// Replaces all text of a body; the stored paragraphs lend their look to the new ones.
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, isBlank } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { brokenRuns, lineBreak } from '#pptx/edit/text/body/stored-text.ts';
import { writeLines } from '#pptx/edit/text/body/write-lines.ts';
import { asItem, isItem, usualItems } from '#pptx/edit/text/paragraphs/list-items.ts';
import { patchParagraphProperties } from '#pptx/edit/text/paragraphs/paragraph-values.ts';
import { isSameLook, patchRunProperties, type TextPart } from '#pptx/edit/text/runs/run-values.ts';
import { alignParagraphsByStyle } from './match-styles.ts';
import { alignParagraphsByText, blankLines } from './match-texts.ts';
import { runPropertiesFrom } from './run-properties.ts';
import {
  groupRunsIntoParagraphs,
  lookOfFont,
  lookOfParagraph,
  type TextRun,
  withoutClearedColor,
} from './text-runs.ts';

/** Writes new paragraphs into a body; `before` is the body as the deck reader gives it. */
export function replaceText(
  body: LosslessNode,
  before: readonly SlideTextLine[],
  runs: readonly TextRun[],
  part: TextPart,
): void {
  // Positions found in `before` also pick from these elements, so both have to list the same
  // paragraphs in the same order.
  const stored = elements(body, 'p');
  const paragraphs = groupRunsIntoParagraphs(runs);
  // An empty `font` object already makes the text not plain, while null doesn't. `saysLooks` below
  // asks for more: a font with at least one key, even if its value is null.
  const isPlain = !runs.some(({ font, paragraph, rPrOverride }) => font ?? paragraph ?? rPrOverride);
  const texts = paragraphs.map(each => each.map(({ text }) => text).join(''));
  const models = isPlain ? alignParagraphsByText(texts, before) : alignParagraphsByStyle(paragraphs, before);
  const saysLooks = runs.some(({ font }) => font && Object.keys(font).length > 0);
  // A text with empty paragraphs of its own brings its blank lines along; adding the stored ones
  // would double them.
  const blanks = texts.includes('') ? [] : blankLines(before, models);
  // Without any text one empty paragraph is still written, because a text body must hold at least
  // one.
  const written = (paragraphs.length > 0 ? paragraphs : [[]]).flatMap((paragraph, index) => {
    const model = models[index] ?? 0;
    // For a body without paragraphs the model is -1, which finds nothing here or in `stored`, so
    // an empty line stands in.
    const line = before[model] ?? { text: '', level: 0, runs: [] };
    const lender = saysLooks ? usualRun(line, before) : undefined;
    const above = (blanks[index] ?? []).map(at => cloneTree(stored[at]!));
    return isPlain && stored[model] && line.text !== ''
      ? [...above, ...retypedParagraph(stored[model], line, texts[index] ?? '', part)]
      : [...above, newParagraph(paragraph, stored[model], line, before.find(isItem), part, lender)];
  });
  // Body properties and list styles have to stand before the paragraphs, so all that isn't a
  // paragraph goes first.
  const rest = body.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'p'));
  opened(body).children = [...rest, ...written];
}

/** Words that stay keep their looks. */
function retypedParagraph(
  stored: LosslessNode,
  line: SlideTextLine,
  text: string,
  part: TextPart,
): readonly LosslessNode[] {
  // The line is rewritten in a temporary body that holds only a copy. The stored paragraph stays
  // untouched and can be the model for several new ones.
  const body = create('a:txBody', {}, [cloneTree(stored)]);
  writeLines(body, [line], [{ text }], part);
  return elements(body, 'p');
}

function newParagraph(
  runs: readonly TextRun[],
  stored: LosslessNode | undefined,
  line: SlideTextLine,
  item: SlideTextLine | undefined,
  part: TextPart,
  lender: number | undefined,
): LosslessNode {
  const properties = cloneTree(first(stored, 'pPr') ?? create('a:pPr'));
  // Only the first run speaks for the paragraph; what later runs say of it is ignored.
  const { paragraph } = runs[0] ?? {};
  // What the run states comes last and wins over a margin or bullet borrowed from another item.
  const look = { ...markedLine(line, item, paragraph?.bulletFormatVisible), ...lookOfParagraph(paragraph) };
  patchParagraphProperties(properties, line, look, part);
  const mark = first(stored, 'endParaRPr');
  return create('a:p', {}, [
    ...(isBlank(properties) ? [] : [properties]),
    ...runs.flatMap((run, index) => newRuns(run, lender ?? index, stored, line, part)),
    ...(mark ? [cloneTree(mark)] : []),
  ]);
}

/**
 * Positions among these runs serve to pick `a:r` elements in `newProperties`, so line breaks,
 * which are no such elements, must not count.
 */
const isStoredRun = (run: SlideTextRun) => run._sourceRunIndex !== undefined && run.text !== lineBreak;

/**
 * Runs that differ only in language or proofing count as one look.
 */
const withoutLanguage = ({ lang: _, altLang: __, noProof: ___, ...look }: SlideTextRun) => look;

/**
 * The stored run of the paragraph whose look most of the text has. Where a new text says what stands out, all of it begins
 * with that look: what stood out before is another piece of the text, and runs may end where nobody sees it.
 */
function usualRun({ runs }: SlideTextLine, text: readonly SlideTextLine[]): number {
  const all = text.flatMap(line => line.runs.filter(isStoredRun).map(withoutLanguage));
  const letters = runs
    .filter(isStoredRun)
    .map(withoutLanguage)
    .map(one => all.reduce((sum, other) => sum + (isSameLook(one, other) ? other.text.length : 0), 0));
  // On a tie the first run wins. A paragraph without stored runs gives -1, with which
  // `newProperties` finds no model and starts from default properties.
  return letters.indexOf(Math.max(...letters));
}

/** With a bullet or without, as asked for: one that its model doesn't have comes from another item of the text. */
function markedLine(
  line: SlideTextLine,
  item: SlideTextLine | undefined,
  isMarked: boolean | null | undefined,
): SlideTextLine {
  // Only false takes the bullet away; null and undefined leave the line as its model has it.
  if (isMarked === false) {
    const { bulletChar, bulletNumberingFormat, bulletImageRId, ...unmarked } = line;
    return unmarked;
  }
  if (!isMarked || isItem(line)) return line;
  if (!item) return asItem(line, usualItems.bullet);
  const { bulletChar, bulletFont, bulletNumberingFormat, bulletImageRId, marginLeftPt, indentPt } = item;
  // Only values that the item has are copied, so a missing margin doesn't wipe out the line's own.
  return {
    ...line,
    ...(bulletChar && { bulletChar }),
    ...(bulletFont && { bulletFont }),
    ...(bulletNumberingFormat && { bulletNumberingFormat }),
    ...(bulletImageRId && { bulletImageRId }),
    ...(marginLeftPt !== undefined && { marginLeftPt }),
    ...(indentPt !== undefined && { indentPt }),
  };
}

/** Several where the text has line breaks. */
function newRuns(
  run: TextRun,
  index: number,
  stored: LosslessNode | undefined,
  line: SlideTextLine,
  part: TextPart,
): readonly LosslessNode[] {
  // An override replaces everything: neither the model's properties nor `font` are looked at.
  const properties = run.rPrOverride
    ? runPropertiesFrom(run.rPrOverride)
    : newProperties(run, index, stored, line, part);
  return brokenRuns(run.text, properties);
}

function newProperties(
  { font }: TextRun,
  index: number,
  stored: LosslessNode | undefined,
  line: SlideTextLine,
  part: TextPart,
): LosslessNode {
  const models = stored ? elements(stored, 'r') : [];
  // Runs beyond the stored ones take the last: with two stored, the fourth run (index 3) gets
  // place 1. Without any, place is -1 and both lookups below fall back.
  const place = Math.min(index, models.length - 1);
  const model = first(models[place], 'rPr') ?? create('a:rPr', { lang: 'en-US' });
  const look = line.runs.filter(isStoredRun)[place] ?? line;
  const properties = cloneTree(model);
  // A null in the font keeps the model's value, since `lookOfFont` drops it. Color is the
  // exception: null removes it from the look, unless a theme color is given.
  const next = withoutClearedColor({ ...look, ...lookOfFont(font) }, font);
  // `look` has to describe the same run that `properties` was copied from, as the patch is given
  // both the old look and the new one.
  patchRunProperties(properties, look, next, part);
  return properties;
}
