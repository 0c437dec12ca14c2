// Links to pages of the web, mail addresses, and places in the document.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isBefore, isCaret, ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { selectedParts, selectedText } from '#docx/edit/document/selected-text.ts';
import { namespaces } from '#docx/edit/objects/namespaces.ts';
import { Bookmarks } from '#docx/edit/references/bookmarks.ts';
import { unlinkFieldsAt } from '#docx/edit/references/fields/field-commands.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { flattenInline, type InlineItem, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { endsHere, fieldResult, linkedField } from './link-fields.ts';
import { type LongLink, leadLongLink, longLinksAt } from './long-links.ts';

/**
 * What `linkAt` reports, the same for all three ways a link can be written: a hyperlink element, a
 * field within one paragraph, and a field over several paragraphs.
 */
export interface Link {
  /** A web or mail address, or `#` and the name of a bookmark. */
  readonly address: string;
  readonly text: string;
  /** What shows when the mouse rests on it. */
  readonly tip: string;
  /** Where it opens, such as `_blank`; nothing where the program decides. */
  readonly frame?: string;
  /**
   * The whole extent of the link, however little of it was selected. `setLink` and `removeLink`
   * fall back on it when there is only a caret.
   */
  readonly selection: WordSelection;
}

/** The element of a link around an item, or that of the item where it is a link's field. */
const linkOf = (item: InlineItem) =>
  item.wrappers.find(each => hasLocalName(each, 'hyperlink')) ??
  (linkedField(item) && endsHere(item) ? item.node : undefined);

/**
 * The fallback of `linkAt`. Where the selection touches several long links, the first one counts.
 */
function longLink(document: WordEditingDocument, selection: WordSelection): Link | undefined {
  const [found] = longLinksAt(document, selection);
  if (!found) return undefined;
  const { start, end, target } = found;
  const whole = { anchor: start, focus: end };
  return {
    address: joined(target.address, target.anchor),
    text: selectedText(document, whole),
    tip: target.tooltip ?? '',
    ...(target.frame && { frame: target.frame }),
    selection: whole,
  };
}

/** The link that the selection begins in or touches. */
export function linkAt(document: WordEditingDocument, selection: WordSelection): Link | undefined {
  const { start } = ordered(selection);
  const { paragraph, offset } = start;
  const items = positioned(flattenInline(document.paragraph(paragraph)!.node));
  // Both edges count, so a caret right before or right after a link still finds it.
  const touched = items.filter(item => linkOf(item) && item.start <= offset && item.end >= offset);
  // Where two links meet, the later one wins: with links at 0–4 and 4–9, offset 4 touches both,
  // and only the second ends after it. At the end of a lone link nothing does, and the first one
  // touched is taken.
  const nearest = touched.find(item => item.end > offset) ?? touched[0];
  const link = nearest && linkOf(nearest);
  if (!link) return longLink(document, selection);
  // A hyperlink element may hold several items, which are gathered by the identity of that
  // element. A field is one item and stands for itself.
  const own = items.filter(item => linkOf(item) === link);
  const field = hasLocalName(link, 'hyperlink') ? undefined : linkedField(nearest);
  const frame = field ? field.frame : attribute(link, 'tgtFrame');
  const at = (offset: number) => ({ paragraph, offset });
  return {
    address: field ? joined(field.address, field.anchor) : addressOf(document, link),
    text: own.map(item => item.text).join(''),
    tip: (field ? field.tooltip : attribute(link, 'tooltip')) ?? '',
    ...(frame && { frame }),
    selection: { anchor: at(own[0]!.start), focus: at(own.at(-1)!.end) },
  };
}

function addressOf(document: WordEditingDocument, link: LosslessNode): string {
  const anchor = attribute(link, 'anchor');
  // An element holds only an id; the address is in the relationships of the story's part. An id
  // that isn't found there counts as an empty address.
  const links = document.package.relationships(document.story.part);
  return joined(links.find(({ id }) => id === attribute(link, 'id'))?.target, anchor);
}

/**
 * Puts both halves into the form of `Link.address`: "a.html" and "Top" give "a.html#Top", and
 * "Top" alone gives "#Top". An empty anchor adds no `#`.
 */
const joined = (target = '', anchor?: string) => (anchor ? `${target}#${anchor}` : target);

/**
 * Links the selected text, or puts `text` in where nothing is selected. A link that is there already leads on, and opens
 * where it did.
 */
export const setLink =
  (address: string, text = address, tip = ''): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    const long = longLinksAt(document, edit.selection);
    // Only the field's code changes here, so the text in the document stays and `text` is not
    // used.
    if (long[0] && isWithin(edit.selection, long[0])) {
      leadLongLink(edit, long[0], address, tip);
      return undefined;
    }
    // Long links that reach beyond the selection, or are only partly in it, are dissolved first.
    // Otherwise `linkAt` below could fall back to one of them and give its range.
    unlinkFieldsAt(edit, long);
    const existing = linkAt(document, edit.selection);
    // A caret in a link means the whole link, while a real selection stays as it is, even if it
    // covers just a part of one.
    const selection = existing && isCaret(edit.selection) ? existing.selection : edit.selection;
    if (isCaret(selection)) {
      const link = linkRuns(edit, address, [create(`${prefix}:r`, {}, textNodes(prefix, text))], tip);
      return { anchor: replaceWith(edit, edit.range, [{ content: [link] }]).caret };
    }
    // A function rather than a link, since every paragraph needs an element of its own.
    relink(edit, selection, () => newLink(edit, address, tip, existing?.frame));
    return undefined;
  };

/**
 * The edges belong to the link: for one from offset 3 to 10 of a paragraph, a selection of 3–10 is
 * within, and 2–5 is not.
 */
function isWithin(selection: WordSelection, { start, end }: LongLink): boolean {
  const { start: from, end: to } = ordered(selection);
  return !isBefore(from, start) && !isBefore(end, to);
}

/** As `setLink`, to a heading of the open story. */
export const linkToHeading =
  (paragraph: number, text: string, tip = ''): WordCommand =>
  edit =>
    setLink(`#${new Bookmarks(edit).at(paragraph)!}`, text, tip)(edit);

/** The text stays, and looks like other text. */
export const removeLink: WordCommand = edit => {
  const long = longLinksAt(edit.document, edit.selection);
  // The style has to go before the fields do, as these positions were read while the fields were
  // still there.
  for (const { start, end } of long)
    for (const part of selectedParts(edit.document, { anchor: start, focus: end })) {
      const items = positioned(flattenInline(edit.paragraph(part.paragraph)));
      for (const { node, start, end } of items)
        if (start >= part.from && end <= part.to) dress(edit, node, false);
    }
  unlinkFieldsAt(edit, long);
  if (long[0] && isWithin(edit.selection, long[0])) return undefined;
  const existing = linkAt(edit.document, edit.selection);
  // Without a function to make a link, `relink` only takes the old one away. With a real
  // selection, the rest of the link stays linked.
  if (existing) relink(edit, isCaret(edit.selection) ? existing.selection : edit.selection);
  return undefined;
};

/** A link around runs, which look like one. `part` is where they come to stand, if that isn't the open story's. */
export function linkRuns(
  edit: WordEdit,
  address: string,
  runs: readonly LosslessNode[],
  tip = '',
  part = edit.document.story.part,
): LosslessNode {
  const link = newLink(edit, address, tip, undefined, part);
  for (const run of runs) dress(edit, run);
  link.children.push(...runs);
  return link;
}

/**
 * Relationship ids hold within one part only, so `part` must be the one in which the link will
 * stand. An address such as "#Top" needs no relationship: it becomes the anchor "Top".
 */
function newLink(
  { parts, document, prefix }: WordEdit,
  address: string,
  tip: string,
  frame?: string,
  part = document.story.part,
): LosslessNode {
  const isPlace = address.startsWith('#');
  const target = isPlace
    ? { [`${prefix}:anchor`]: address.slice(1) }
    : {
        'xmlns:r': namespaces.r,
        'r:id': parts.relateOutside(part, 'hyperlink', address),
      };
  return opened(
    create(`${prefix}:hyperlink`, {
      ...target,
      ...(frame && { [`${prefix}:tgtFrame`]: frame }),
      ...(tip && { [`${prefix}:tooltip`]: tip }),
    }),
  );
}

function relink(edit: WordEdit, selection: WordSelection, makeLink?: () => LosslessNode): void {
  for (const { paragraph, from, to } of selectedParts(edit.document, selection)) {
    // A selection can end at the very start of a paragraph. Going on would make a link, and its
    // relationship, around nothing.
    if (from === to) continue;
    const node = edit.paragraph(paragraph);
    const link = makeLink?.();
    // Cutting at both edges lets the tests below take or leave whole items: "Hello world" with
    // 6–11 selected becomes "Hello " and "world".
    const items = positioned(splitItems(flattenInline(node), [from, to], edit.prefix, edit.nextId));
    // A link that was a field becomes one like others, or text.
    const shown = items.flatMap((item): readonly PlacedItem[] => {
      const isInside = item.start >= from && item.end <= to && linkedField(item) !== undefined;
      // The pieces of a field's result all get the range of the field, so that they pass the test
      // for the selection below.
      return isInside
        ? fieldResult(item).map(each => ({ ...each, start: item.start, end: item.end }))
        : [item];
    });
    const linked = shown.map((item): InlineItem => {
      if (item.start < from || item.end > to || (item.marker && !item.parts)) return item;
      for (const run of (item.parts ?? [item]).map(part => part.node)) dress(edit, run, link !== undefined);
      // The new link goes outermost and old hyperlinks drop out, as links can't be nested. Other
      // wrappers stay, in their order.
      const around = (wrappers: readonly LosslessNode[]) => [
        ...(link ? [link] : []),
        ...wrappers.filter(each => !hasLocalName(each, 'hyperlink')),
      ];
      // The parts of a field have wrappers of their own, which must change along with those of the
      // item.
      const parts = item.parts?.map(part => ({ ...part, wrappers: around(part.wrappers) }));
      return { ...item, wrappers: around(item.wrappers), ...(parts && { parts }) };
    });
    rebuildInline(node, linked, edit.nextId);
  }
}

/** Linked text has a style of its own. */
function dress(edit: WordEdit, run: LosslessNode, isLinked = true): void {
  if (!hasLocalName(run, 'r')) return;
  const name = (local: string) => `${edit.prefix}:${local}`;
  const style = ensureStyle(edit, 'Hyperlink');
  if (isLinked && style) setProperty(ensure(run, name('rPr')), name('rStyle'), { [name('val')]: style });
  const look = first(run, 'rPr');
  // Only the link's own style is taken off; a run with another character style keeps it.
  if (isLinked || !look || attribute(first(look, 'rStyle'), 'val') !== style) return;
  setProperty(look, name('rStyle'), null);
  // Properties left without any child go too.
  if (!first(look)) remove(run, look);
}
