// Writes what a comparison found into the original, as tracked changes.
import { attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, opened, remove, renamed } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { marksIn } from '#docx/edit/clipboard/carried/carried-ranges.ts';
import { bringAlong } from '#docx/edit/clipboard/paste-document.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { formatRun } from '#docx/edit/format/format-text.ts';
import { trackParagraph } from '#docx/edit/format/tracked-format.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { markBlockInserted, markDeleted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { deletedContent } from '#docx/edit/text/deleted-content.ts';
import { dropHalfFields, fieldMarks } from '#docx/edit/text/half-fields.ts';
import { flattenInline, paragraphText, positioned } from '#docx/edit/text/inline-items.ts';
import { withLater } from '#docx/edit/text/look-records.ts';
import { revisionElement, setMarkRevision, stampOf } from '#docx/edit/text/mark-revisions.ts';
import { rememberSettings } from '#docx/edit/text/paragraph-marks.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import type { BlockChange, EndChange, ParagraphChange } from './changes.ts';
import { setLook } from './looks.ts';
import type { ComparedParagraph } from './paragraphs/compared-paragraph.ts';
import type { FormatRange } from './paragraphs/formats.ts';
import { inserterOf, mergedItems, type ReviewerOf } from './paragraphs/merged-paragraph.ts';
import { isSetting, joinedSettings } from './paragraphs/paragraph-settings.ts';
import type { TextEdit } from './paragraphs/text-edits.ts';
import type { ChangePlan } from './plan-changes.ts';
import type { ComparedSide } from './side.ts';

/** What was tracked in the revised document stays the change of whom `reviewerOf` names; the rest comes under `track`. */
export const writeChanges =
  (
    plan: ChangePlan,
    original: ComparedSide,
    revised: ComparedSide,
    track: TrackingStamp,
    reviewerOf: ReviewerOf = stampOf,
  ): WordCommand =>
  edit => {
    // The taken blocks are brought along from the revised story before the writer puts them into
    // the body. Paths of the changes start at the body and grow with each level of nesting.
    const { package: source, story } = revised.document;
    bringAlong(edit, plan.taken, source, story.part, plan.knownComments);
    new ChangeWriter(edit, original, revised, track, reviewerOf).write(edit.document.bodyPath, plan.changes);
    return undefined;
  };

/**
 * Carries out a plan of changes on the tree being edited. write handles the changes within one
 * holder, #writeChange chooses by kind, and an inside change leads back to write with a longer
 * path. Changes run in the order given, and that order matters: #insert looks at what stands above
 * at that moment, and the two sets tell it what earlier insertions did.
 */
class ChangeWriter {
  readonly #edit: WordEdit;
  readonly #original: ComparedSide;
  readonly #revised: ComparedSide;
  readonly #track: TrackingStamp;
  readonly #reviewerOf: ReviewerOf;
  /** Paragraphs that came in and have taken the end of the one above them. */
  readonly #endOfOthers = new WeakSet<LosslessNode>();
  /**
   * Blocks that this writer put in, so that #insert can look past them for the nearest block that
   * stood there before.
   */
  readonly #inserted = new WeakSet<LosslessNode>();

  constructor(
    edit: WordEdit,
    original: ComparedSide,
    revised: ComparedSide,
    track: TrackingStamp,
    reviewerOf: ReviewerOf,
  ) {
    this.#edit = edit;
    this.#original = original;
    this.#revised = revised;
    this.#track = track;
    this.#reviewerOf = reviewerOf;
  }

  /** `path` leads to what holds the changed blocks. */
  write(path: TreePath, changes: readonly BlockChange[]): void {
    // Changes that insert nothing leave a gap, by which neighbors tells where a run of blocks
    // ends. Half fields must go while the whole run is at hand: a field may begin in one block and
    // end in the next, and neither shows that alone.
    const inserted = changes.map(change => (change.kind === 'insert' ? change.block : undefined));
    for (const group of neighbors(inserted)) dropHalfFields(group);
    const deleted = changes.map(change => this.#writeChange(path, change));
    // Fields wait until the whole list is written, since one may span several deleted blocks, and
    // the groups are made of the nodes that #writeChange answered.
    for (const group of neighbors(deleted)) this.#deleteFields(group);
  }

  /** Answers the block, where it was deleted. */
  #writeChange(path: TreePath, change: BlockChange): LosslessNode | undefined {
    if (change.kind === 'insert') this.#insert(path, change);
    else if (change.kind === 'look')
      setLook(this.#edit, this.#edit.open(path), change.name, change.revised, this.#track);
    else if (change.kind === 'inside') this.write([...path, ...change.path], change.changes);
    else {
      const block = this.#edit.own([...path, change.block]);
      if (change.kind === 'paragraph') this.#change(block, change);
      else {
        // If reviewerOf names nobody, the undefined lets the default of #delete step in, and the
        // deletion comes under the writer's own stamp.
        this.#delete(block, change.end, this.#reviewerOf(change.by));
        return block;
      }
    }
    return undefined;
  }

  /** Fields over several paragraphs go with them; what is left of the others belongs to the text around. */
  #deleteFields(blocks: readonly LosslessNode[]): void {
    const isDeleted = (node: LosslessNode) => hasLocalName(node, 'del');
    // Runs that already stand in a deletion are passed over, or they would be wrapped twice.
    const marks = fieldMarks(blocks).whole.filter(({ parent }) => !isDeleted(parent));
    // One run can hold several marks of a field. The map keeps one entry for each run, because
    // after the first replacement indexOf would no longer find it in its parent.
    for (const { parent, run } of new Map(marks.map(mark => [mark.run, mark])).values()) {
      const deletion = opened(revisionElement(this.#edit, 'del', this.#track));
      deletion.children.push(deletedContent(run, this.#edit.prefix));
      parent.children[parent.children.indexOf(run)] = deletion;
    }
  }

  #insert(path: TreePath, { block, before, end }: BlockChange & { readonly kind: 'insert' }): void {
    dropDeleted(block);
    // A tracked insertion whose author reviewerOf does not name is unwrapped here, so that its
    // text comes under the stamp chosen below. With the default reviewerOf nothing is unwrapped,
    // as both conditions then ask the same function.
    dropInsertions(block, record => stampOf(record) !== undefined && !this.#reviewerOf(record));
    asInsertions(block);
    // Who brought the block is read from the records it carries, so this must come before
    // markBlockInserted adds new ones.
    const track = bringerOf(block, this.#reviewerOf) ?? this.#track;
    markBlockInserted(this.#edit, block, track, end === 'inserted');
    const holder = this.#edit.open(path);
    const { children } = opened(holder);
    // The block before which it goes may have been replaced by an earlier change, hence current.
    // Without such a block it goes ahead of the section properties, which have to stay last in a
    // body.
    const next = before ? this.#edit.current(before) : first(holder, 'sectPr');
    const at = next ? children.indexOf(next) : children.length;
    const above = children.slice(0, at).findLast(each => typeof each !== 'string');
    // Differs from above when several blocks come in a row: with an old A and a new B in place, a
    // new C has B above it but A as last.
    const last = children
      .slice(0, at)
      .findLast(each => typeof each !== 'string' && !this.#inserted.has(each));
    // It takes the end of an empty last paragraph: whoever rejects it has that back as it was.
    if (end === 'kept' && last && typeof last !== 'string' && paragraphText(last) === '')
      rememberSettings(this.#edit, block, last, track);
    this.#inserted.add(block);
    // The earlier end moves down with each new paragraph. If P was continued by somebody and B and
    // C come in below, B takes the end of P and gives P its own; C then finds B in the set and
    // does the same, so the earlier end arrives at C.
    if (above && end === 'inserted' && (this.#endOfOthers.has(above) || wentOn(above))) {
      // A frozen node cannot be written to, so the path is used to get one that can.
      exchangeEnds(Object.isFrozen(above) ? this.#edit.own([...path, above]) : above, block);
      this.#endOfOthers.add(block);
    }
    children.splice(at, 0, block);
  }

  #delete(block: LosslessNode, end: EndChange, reviewer = this.#track): void {
    if (anyLocalName(block, ['tr', 'tc'])) markDeleted(this.#edit, block, reviewer);
    else if (!hasLocalName(block, 'p')) {
      // A table or another container has no deletion of its own here; its parts are deleted one by
      // one. Properties and grids, such as tblPr, tblPrEx and tblGrid, are no content and stay.
      for (const each of elements(block))
        if (!/(?:Pr|PrEx|Grid)$/.test(localName(each))) this.#delete(each, end);
    } else {
      const own = this.#original.read(block);
      // Deleting a paragraph is a merge with an empty one, by one edit over its whole text: for
      // five characters it runs from 0 to 5 and inserts nothing. An empty paragraph skips the
      // merge and just has its end marked.
      const all = { start: 0, end: own.text.length, insert: '', at: 0, atEnd: 0 };
      if (own.text !== '') this.#merge(block, own, { text: '', items: [], isEndDeleted: false }, [all]);
      this.#markEnd(block, end, this.#track);
    }
  }

  #change(paragraph: LosslessNode, change: ParagraphChange): void {
    const { edits, fonts, isSetAnew, end, revised, view, accepted } = change;
    // Formats go first, as the ranges count in the text before the merge; the paragraph is read
    // afterwards, so the merge works on runs that have their new look.
    if (fonts.length > 0) this.#format(paragraph, fonts);
    // Comment marks are no text and give no edit, so a paragraph with unchanged words is still
    // merged when the revised one has some.
    if (edits.length > 0 || commentMarkers(revised).length > 0) {
      const own = this.#original.read(paragraph, view, accepted);
      this.#merge(paragraph, own, this.#revised.read(revised), edits);
    }
    const properties = first(revised, 'pPr');
    const signed = (record: LosslessNode | undefined) => this.#reviewerOf(record) ?? this.#track;
    if (isSetAnew)
      this.#setAs(paragraph, properties, signed(withLater(first(properties, 'pPrChange')).at(-1)));
    const mark = first(properties, 'rPr');
    // The end is signed by whoever tracked it in the revised document, be it as typed or as moved
    // text. For a kept end the record found here has no effect, since #markEnd returns at once.
    const record =
      end === 'inserted'
        ? (first(mark, 'ins') ?? first(mark, 'moveTo'))
        : (first(mark, 'del') ?? first(mark, 'moveFrom'));
    this.#markEnd(paragraph, end, signed(record));
  }

  #merge(
    paragraph: LosslessNode,
    own: ComparedParagraph,
    theirs: ComparedParagraph,
    edits: readonly TextEdit[],
  ): void {
    const items = mergedItems(this.#edit, own, theirs, edits, this.#track, this.#reviewerOf);
    rebuildInline(paragraph, items, this.#edit.nextId);
  }

  #markEnd(paragraph: LosslessNode, end: EndChange, track: TrackingStamp): void {
    // Returning before ensure spares an unchanged paragraph an empty pPr.
    if (end === 'kept') return;
    const properties = ensure(paragraph, `${this.#edit.prefix}:pPr`);
    setMarkRevision(this.#edit, properties, end === 'inserted' ? 'ins' : 'del', track);
  }

  #format(paragraph: LosslessNode, ranges: readonly FormatRange[]): void {
    const { prefix, nextId } = this.#edit;
    const whole = positioned(flattenInline(paragraph));
    // A field is formatted as a whole, or not at all.
    const isWithin = (at: number) => whole.some(({ atomic, start, end }) => atomic && start < at && at < end);
    // With a field from 4 to 10 and a range from 6 to 12, the cut at 6 is dropped and the one at
    // 12 stays. The field does not lie within the range and keeps its look; the text from 10 to 12
    // gets the new one.
    const cuts = ranges.flatMap(({ start, end }) => [start, end]).filter(at => !isWithin(at));
    const items = positioned(splitItems(whole, cuts, prefix, nextId));
    const formatted = items.map(item => {
      const range = ranges.find(({ start, end }) => item.start >= start && item.end <= end);
      if (!range || item.text === '' || !hasLocalName(item.node, 'r')) return item;
      // The run in the paragraph stays as it is until rebuildInline puts the formatted copies in.
      const node = cloneTree(item.node);
      formatRun(this.#edit, paragraph, node, range.change);
      if (range.by) sign(withLater(first(first(node, 'rPr'), 'rPrChange')).at(-1), range.by);
      return { ...item, node };
    });
    rebuildInline(paragraph, formatted, nextId);
  }

  #setAs(paragraph: LosslessNode, wanted: LosslessNode | undefined, track: TrackingStamp): void {
    const properties = opened(ensure(paragraph, `${this.#edit.prefix}:pPr`));
    const settings = joinedSettings(properties, wanted);
    // Order matters: the settings are joined and tracking begins while the old ones still stand,
    // and settle is called once the new ones are in.
    const settle = trackParagraph(this.#edit, properties, track);
    properties.children = elements(properties).filter(each => !isSetting(each));
    for (const each of settings) insertInOrder(properties, each);
    settle();
    // The pPr may have been made above just to have something to write to; if nothing came into
    // it, it goes again.
    if (properties.children.length === 0) remove(paragraph, properties);
  }
}

/** Who put in the block while changes were tracked. */
function bringerOf(block: LosslessNode, reviewerOf: ReviewerOf): TrackingStamp | undefined {
  if (hasLocalName(block, 'p')) return inserterOf(block, reviewerOf);
  // The first row speaks for a whole table. Other blocks have no row, so reviewerOf is asked about
  // no record.
  const [row] = hasLocalName(block, 'tr') ? [block] : hasLocalName(block, 'tbl') ? tableRows(block) : [];
  return reviewerOf(first(first(row, 'trPr'), 'ins'));
}

/**
 * This rPr within pPr belongs to the paragraph mark, not to the runs, and holds the record of who
 * put in or deleted the end.
 */
const endOf = (paragraph: LosslessNode) => first(first(paragraph, 'pPr'), 'rPr');

/** Whether somebody went on behind a paragraph: its end came with the text below. */
const wentOn = (paragraph: LosslessNode): boolean =>
  hasLocalName(paragraph, 'p') &&
  first(endOf(paragraph), 'ins') !== undefined &&
  flattenInline(paragraph).some(
    ({ text, wrappers }) => text !== '' && !wrappers.some(each => anyLocalName(each, ['ins', 'moveTo'])),
  );

/** A new paragraph between both takes that end, and leaves its own to the one above: either can go without the other. */
function exchangeEnds(above: LosslessNode, added: LosslessNode): void {
  const [upper, own] = [endOf(above), endOf(added)].map(each => each && opened(each));
  const [earlier, later] = [first(upper, 'ins'), first(own, 'ins')];
  // Both ends need an insertion record, or neither is changed. The records then swap places, so
  // the order of the other properties stays.
  if (!upper || !own || !earlier || !later) return;
  upper.children[upper.children.indexOf(earlier)] = later;
  own.children[own.children.indexOf(later)] = earlier;
}

/** Text that somebody had deleted there comes along no more, nor do bookmarks that began or ended in it. */
function dropDeleted(block: LosslessNode): void {
  // textDeletedIn takes the deletions out while it gathers them. What the second search finds are
  // the other halves: if a bookmark began in deleted text and ends behind it, its end is still in
  // the block and goes by the same range.
  const gone = new Set(
    textDeletedIn(block)
      .flatMap(marksIn)
      .map(({ range }) => range),
  );
  if (gone.size === 0) return;
  for (const { node, parent, range } of marksIn(block)) if (gone.has(range)) remove(parent, node);
}

/** Takes it out of the block. */
const textDeletedIn = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => {
    if (!/^(?:del|moveFrom)$/.test(localName(each))) return textDeletedIn(each);
    // An empty record, like the one that marks a paragraph's end as deleted, holds no text and
    // stays.
    if (each.children.length === 0) return [];
    remove(node, each);
    return [each];
  });

/** What somebody had put in comes as text like any other. */
function dropInsertions(node: LosslessNode, isMeant: (record: LosslessNode) => boolean): void {
  for (const each of elements(node)) {
    // Inner records come first, since the children that take the place of this one are not visited
    // again. An empty record leaves nothing behind.
    dropInsertions(each, isMeant);
    if (anyLocalName(each, ['ins', 'moveTo']) && isMeant(each))
      node.children.splice(node.children.indexOf(each), 1, ...each.children);
  }
}

/** Text that was moved there has come; what went elsewhere is told by a change of its own. */
function asInsertions(node: LosslessNode): void {
  node.children = node.children.map(each => {
    if (typeof each === 'string') return each;
    asInsertions(each);
    return isRecord(each) && hasLocalName(each, 'moveTo') ? renamed(each, 'ins') : each;
  });
}

/** Names who changed a look, where that is somebody else than the one who compares. */
function sign(
  record: LosslessNode | undefined,
  { author, date }: { readonly author: string; readonly date?: string },
): void {
  if (!record) return;
  setAttribute(record, attributeName(record, 'author')!, author);
  // Without a date the record keeps the one it has.
  if (date) setAttribute(record, attributeName(record, 'date')!, date);
}

/** Blocks that come or go one after the other, in which a field may begin and end. */
function neighbors(blocks: readonly (LosslessNode | undefined)[]): readonly (readonly LosslessNode[])[] {
  const groups: LosslessNode[][] = [];
  for (const [at, block] of blocks.entries()) {
    if (!block) continue;
    // A gap starts a new group: A, B, a gap and C give one group of A and B and another of C.
    if (blocks[at - 1]) groups.at(-1)!.push(block);
    else groups.push([block]);
  }
  return groups;
}
