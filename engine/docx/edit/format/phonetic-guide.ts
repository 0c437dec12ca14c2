// Small text above other text that tells how it is read.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { first, valueIn, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import {
  type OrderedSelection,
  ordered,
  samePosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { inPlaceOf, rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { runText, textNodes } from '#docx/edit/text/run-text.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface PhoneticGuide {
  /**
   * Empty text is an order to remove guides, not a guide without letters.
   */
  readonly text: string;
  /** In points; half the size of the text below it without one. */
  readonly size?: number;
  /** How far it stands above the line of that text, in points; right above the text without it. */
  readonly raise?: number;
  /**
   * Missing or empty, no font is written, so the empty string that `phoneticGuideAt` gives can be
   * handed back as it is.
   */
  readonly font?: string;
  readonly align?: 'center' | 'distributeLetter' | 'distributeSpace' | 'left' | 'right';
}

/**
 * Stored sizes count half points: `21` is 10.5. A missing or unreadable one is 0.
 */
const points = (halves: string | undefined) => (Number(halves) || 0) / 2;

/** A caret also means what it stands beside. */
function touches({ start, end }: PlacedItem, range: OrderedSelection): boolean {
  // An item at 2–5 is touched by a caret at 2 and at 5, but not by a selection of 5–8, which only
  // borders on it.
  const { start: from, end: to } = range;
  if (samePosition(from, to)) return end >= from.offset && start <= from.offset;
  return end > from.offset && start < to.offset;
}

/** The guide that a selection touches first. */
export function phoneticGuideAt(
  document: WordEditingDocument,
  selection: WordSelection,
): Required<PhoneticGuide> | undefined {
  const range = ordered(selection);
  const items = positioned(flattenInline(document.paragraph(range.start.paragraph)!.node));
  const item = items.find(each => first(each.node, 'ruby') && touches(each, range));
  const ruby = item && first(item.node, 'ruby');
  if (!ruby) return undefined;
  const properties = first(ruby, 'rubyPr');
  // The reading may be spread over several runs: their texts are joined, but the font is that of
  // the first.
  const runs = walk(first(ruby, 'rt')!, 'r');
  return {
    text: runs.map(runText).join(''),
    size: points(valueIn(properties, 'hps')),
    raise: points(valueIn(properties, 'hpsRaise')),
    font: attribute(first(first(runs[0], 'rPr'), 'rFonts'), 'ascii') ?? '',
    align: (valueIn(properties, 'rubyAlign') ?? 'center') as Required<PhoneticGuide>['align'],
  };
}

/** Of text within one paragraph; it replaces those that the selection touches, and an empty one just takes them away. */
export const setPhoneticGuide =
  (guide: PhoneticGuide): WordCommand =>
  edit => {
    const { range, prefix } = edit;
    const { start, end } = range;
    if (start.paragraph !== end.paragraph)
      throw new UserFacingError(tr('Select text of one paragraph first.'));
    const node = edit.paragraph(start.paragraph);
    // Begins with the selection and grows by each guide that is replaced, so the new one covers
    // their text whole. A caret at 3 in a guide at 2–5 ends up as 2–5.
    const spans: { from: number; to: number }[] = [{ from: start.offset, to: end.offset }];
    // Puts the text below each touched guide in the guide's place. It takes over the wrappers of
    // the old item, so it stays inside whatever held the guide.
    const bare = positioned(flattenInline(node)).flatMap((item): readonly InlineItem[] => {
      const ruby = touches(item, range) ? first(item.node, 'ruby') : undefined;
      if (!ruby) return [item];
      spans.push({ from: item.start, to: item.end });
      return flattenInline(first(ruby, 'rubyBase')!).map(each => ({ ...each, wrappers: item.wrappers }));
    });
    // Comes before the checks for text, since taking guides away needs neither selected text nor
    // plain runs.
    if (guide.text === '') {
      rebuildInline(node, bare, edit.nextId);
      return undefined;
    }
    const from = Math.min(...spans.map(span => span.from));
    const to = Math.max(...spans.map(span => span.to));
    // Only a caret that touches no guide gets here, as a guide with text would have widened the
    // span.
    if (from === to) throw new UserFacingError(tr('Select the text first'));
    // Cuts runs at both ends, so that the covered items fit the span exactly. The offsets were
    // measured with the old guides in place, and so rely on a guide counting as long as the text
    // below it.
    const items = positioned(splitItems(bare, [from, to], prefix, edit.nextId));
    const covered = items.filter(item => item.start >= from && item.end <= to && item.text !== '');
    // Items inside a wrapper are refused, because the new run is written without wrappers and
    // would drop them.
    const isPlain = ({ node: run, atomic, wrappers }: InlineItem) =>
      hasLocalName(run, 'r') && !atomic && wrappers.length === 0;
    if (!covered.every(isPlain)) throw new UserFacingError(tr('Only plain text can have a phonetic guide.'));
    const ruby = rubyOf(
      edit,
      covered.map(item => item.node),
      guide,
      from,
    );
    const written: InlineItem = { node: opened(create(`${prefix}:r`, {}, [ruby])), wrappers: [], text: '' };
    rebuildInline(node, inPlaceOf(covered, items, [written]), edit.nextId);
    return undefined;
  };

/** `offset` is where the text below the guide begins. */
function rubyOf(
  { document, range, prefix }: WordEdit,
  below: readonly LosslessNode[],
  { text, size, raise = 0, font, align = 'distributeSpace' }: PhoneticGuide,
  offset: number,
): LosslessNode {
  // The first run that ends beyond the offset gives size and language for the whole guide, even if
  // later runs differ. It is looked up before the paragraph is rebuilt, while the offset still
  // fits.
  const run = paragraphModel(document, range.start.paragraph)?.runs.find(
    ({ source, text: own }) => (source.offset ?? 0) + own.length > offset,
  );
  // From here on sizes are half points. Without a known size, 11 points make 22.
  const base = Math.round((run?.font.size ?? 11) * 2);
  // A quarter of the half points is half the size in points: 22 gives 5.5 points, stored as 11.
  const guide = Math.round((size ?? base / 4) * 2);
  const says = (name: string, val: string | number) =>
    create(`${prefix}:${name}`, { [`${prefix}:val`]: val });
  // A raise of 0 means automatic: the base size less one point, rounded down to an even number. 22
  // gives 20, and 21 gives 18.
  const properties = create(`${prefix}:rubyPr`, {}, [
    says('rubyAlign', align),
    says('hps', guide),
    says('hpsRaise', raise > 0 ? Math.round(raise * 2) : Math.max(0, (base - 2) & ~1)),
    says('hpsBaseText', base),
    says('lid', run?.language ?? document.model.defaultLanguage ?? 'en-US'),
  ]);
  const family = font
    ? [create(`${prefix}:rFonts`, { [`${prefix}:ascii`]: font, [`${prefix}:hAnsi`]: font })]
    : [];
  // Has only its own font and size; bold or color of the text below isn't copied.
  const above = create(`${prefix}:r`, {}, [
    create(`${prefix}:rPr`, {}, [...family, says('sz', guide)]),
    ...textNodes(prefix, text),
  ]);
  // The runs are cloned because the originals still hang in the paragraph until it is rebuilt.
  return create(`${prefix}:ruby`, {}, [
    properties,
    create(`${prefix}:rt`, {}, [above]),
    create(`${prefix}:rubyBase`, {}, below.map(cloneTree)),
  ]);
}
