// What a reference takes of the look of the text that it gives: a name in italics stays one.
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import { resultStart, withResult } from '#docx/edit/references/fields/write-result.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { isDeleted } from '#docx/edit/text/kept-text.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { fieldParts, firstArgument, switchArgument } from '#docx/read/fields/field-code.ts';
import { bookmarkNamed } from './bookmark-texts.ts';

/** A stretch of a reference's text, with what sets it off from the text around. */
interface EmphasizedText {
  readonly text: string;
  /**
   * These nodes still belong to the tree they were read from, so they must be cloned before they
   * go into another run.
   */
  readonly look: readonly LosslessNode[];
}

/**
 * Only these properties are taken over or compared; others, such as font or size, stay as the
 * field has them.
 */
const EMPHASIS = ['b', 'bCs', 'i', 'iCs', 'u', 'strike', 'dstrike', 'vertAlign', 'caps', 'smallCaps'];

/**
 * Sees only what is set on the run itself, so emphasis that comes from a style isn't found.
 */
const emphasisOf = (run: LosslessNode): readonly LosslessNode[] => {
  const look = first(run, 'rPr');
  return look ? elements(look).filter(each => anyLocalName(each, EMPHASIS)) : [];
};

/**
 * The parts of a REF field's text as the bookmarked text has them. Nothing where the code asks for one look, or gives
 * something else than the text, such as a number.
 */
export function referenceLooks(
  document: WordEditingDocument,
  code: string,
  text: string,
): readonly EmphasizedText[] | undefined {
  const { name, args } = fieldParts(code);
  if (name !== 'REF' || /^(?:CHAR|MERGE)FORMAT$/i.test(switchArgument(args, '*') ?? '')) return undefined;
  const bookmark = firstArgument(args);
  // The open story is asked first, then the body.
  const story = bookmarkNamed(document, bookmark) ? document : textBody(document);
  const place = bookmarkNamed(story, bookmark);
  // A bookmark that ends in another paragraph gives no looks, nor does one whose text differs from
  // the result.
  if (!place || place.last !== place.paragraph || place.text !== text) return undefined;
  const parts = positioned(flattenInline(story.paragraph(place.paragraph)!.node)).flatMap(
    (item): EmphasizedText[] => {
      const { node, text, start, end, atomic } = item;
      if (isDeleted(item)) return [];
      // Cuts the item to the bookmark: with the bookmark at 5 to 9 and an item that starts at 3,
      // this is slice(2, 6). Without the zero, a negative index would count from the item's end.
      const own = text.slice(Math.max(0, place.start - start), Math.max(0, place.end - start));
      const shown = end <= place.start ? '' : own.replaceAll('\uFFFC', '');
      if (shown === '') return [];
      // An atomic item has the look of its first result run only.
      const run = atomic ? resultRuns(item)[0]?.node : node;
      return [{ text: shown, look: run ? emphasisOf(run) : [] }];
    },
  );
  // If dropped or cut items leave other text than the reference gives, there are no looks at all
  // rather than partial ones.
  return parts.map(each => each.text).join('') === text ? joined(parts) : undefined;
}

/**
 * Order and attributes count: the same properties in another order make another key.
 */
const keyOf = (look: readonly LosslessNode[]) => look.map(serialize).join('');

/**
 * Merges neighbors of one look, so that how a text is split into runs doesn't matter when it is
 * compared: italic "An", italic "na" and plain " B" become "Anna" and " B".
 */
function joined(parts: readonly EmphasizedText[]): readonly EmphasizedText[] {
  const all: EmphasizedText[] = [];
  for (const part of parts) {
    const last = all.at(-1);
    if (last && keyOf(last.look) === keyOf(part.look))
      all[all.length - 1] = { ...last, text: last.text + part.text };
    else all.push(part);
  }
  return all;
}

const isResultRun = ({ node, text }: InlineItem) => hasLocalName(node, 'r') && text !== '';

/**
 * Parts without a result start give no runs. A field that is a single node goes in under an empty
 * name, to get at the runs within it.
 */
const resultRuns = ({ node, parts }: InlineItem): readonly InlineItem[] =>
  parts
    ? parts.slice(resultStart(parts) ?? parts.length).filter(isResultRun)
    : flattenInline({ ...node, name: '' }).filter(isResultRun);

const shownBy = (field: InlineItem): readonly EmphasizedText[] =>
  field.text === ''
    ? []
    : joined(resultRuns(field).map(({ text, node }) => ({ text, look: emphasisOf(node) })));

/** Whether a field already shows just this. */
export function showsAlready(field: InlineItem, parts: readonly EmphasizedText[]): boolean {
  // The runs shown are joined here, so the given parts must be joined too, as `referenceLooks`
  // returns them.
  const shown = shownBy(field);
  return (
    shown.length === parts.length &&
    parts.every((part, at) => part.text === shown[at]!.text && keyOf(part.look) === keyOf(shown[at]!.look))
  );
}

/** The field with these parts as its result, otherwise in the look that its code has. */
export function withEmphasis(
  field: InlineItem,
  text: string,
  parts: readonly EmphasizedText[],
  prefix: string,
): InlineItem {
  const shown = withResult(field, text, prefix);
  const base = first(field.parts?.[0]?.node ?? first(field.node, 'r'), 'rPr');
  // The field's own emphasis is left out, or a bold field code would make the plain parts bold
  // too.
  const own = base ? elements(base).filter(each => !anyLocalName(each, EMPHASIS)) : [];
  const runs = parts.map(part => {
    // The field's own properties go into each run, so each needs its own copies.
    const look = [...own, ...part.look].map(cloneTree);
    const properties = create(`${prefix}:rPr`);
    // The format prescribes the order of run properties, and appending the look behind the others
    // could break it.
    for (const each of look) insertInOrder(properties, each);
    return create(`${prefix}:r`, {}, [
      ...(look.length > 0 ? [properties] : []),
      ...textNodes(prefix, part.text),
    ]);
  });
  if (!shown.parts) {
    // What isn't a run stays, in front of the new runs.
    const data = elements(shown.node).filter(each => localName(each) !== 'r');
    return { ...shown, node: { ...shown.node, children: [...data, ...runs] } };
  }
  // The whole text was first written as one run; the last match is taken, as an earlier part may
  // have the same text.
  const at = shown.parts.findLastIndex(each => isResultRun(each) && each.text === text);
  const result = shown.parts[at]!;
  // Each new run keeps the rest of the replaced item, such as the wrappers around it.
  const written = runs.map((node, index) => ({ ...result, node, text: parts[index]!.text }));
  return { ...shown, parts: shown.parts.toSpliced(at, 1, ...written) };
}
