// What has to change in one story so that it becomes the other version of it. Nothing is written here.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { cellSpan, columnCount, rowCells, tableGrid, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import type { BlockChange, EndChange, NotePair } from './changes.ts';
import { type LookName, looksChanged } from './looks.ts';
import { type AlignmentStep, alignParagraphs, pairedInPlace } from './paragraphs/align-paragraphs.ts';
import { type ComparedParagraph, recordKeys } from './paragraphs/compared-paragraph.ts';
import {
  type FormatRange,
  formatRanges,
  type ReadingFont,
  readingFonts,
  restyledFonts,
  styleFont,
} from './paragraphs/formats.ts';
import { inCarets, keptStretches, type Stretch } from './paragraphs/kept-stretches.ts';
import { endsOf, isParagraph, withLastPaired } from './paragraphs/last-paragraphs.ts';
import { isOwnSetting, isSetAlike, joinedStyle, styleOf } from './paragraphs/paragraph-settings.ts';
import { pairedByControls } from './paragraphs/same-controls.ts';
import type { TextEdit, TextOptions } from './paragraphs/text-edits.ts';
import { combinedView, finalView } from './reviewers/combined-view.ts';
import { cameTracked, wentTracked } from './reviewers/tracked-blocks.ts';
import { blocksOf, type ComparedSide } from './side.ts';
import { dropComments, sharedComments } from './whole-document/shared-comments.ts';

/**
 * Tables and formatting are tested with `!== false`, so an option that is left out counts as on.
 */
export interface CompareOptions extends TextOptions {
  readonly formatting?: boolean;
  readonly tables?: boolean;
  readonly headers?: boolean;
  readonly notes?: boolean;
}

/**
 * Whether `moved` is given at all decides how the plan reads tracked changes. Even an empty set
 * turns off the checks for blocks that reviewers put in (`#isNew`, `#isOtherNew`) and picks
 * `finalView` over `combinedView`.
 */
export interface PlanOptions extends CompareOptions {
  /**
   * The revised document is the original after an edit, which took these blocks elsewhere as they are. What came in has
   * comments of its own, even if the original has the same.
   */
  readonly moved?: ReadonlySet<LosslessNode>;
}

/**
 * The whole plan is worked out in the constructor. `taken`, `notes` and `paragraphs` are filled on
 * the way, while `#container` goes down through tables, cells and content controls, so they are
 * complete once the object exists.
 */
export class ChangePlan {
  readonly #original: ComparedSide;
  readonly #revised: ComparedSide;
  readonly #options: PlanOptions;
  /** The revised document's comments that the original has, too, with their ids there. */
  readonly knownComments: ReadonlyMap<string, string>;
  /** Copies of what the revised document gives, which still have to bring along what they need. */
  readonly taken: LosslessNode[] = [];
  /**
   * References that stand in unchanged text on both sides, matched by `#pairNotes`.
   */
  readonly notes: NotePair[] = [];
  /** Those that both have, the original's first. */
  readonly paragraphs: (readonly [LosslessNode, LosslessNode])[] = [];
  readonly changes: readonly BlockChange[];

  constructor(original: ComparedSide, revised: ComparedSide, options: PlanOptions) {
    this.#original = original;
    this.#revised = revised;
    this.#options = options;
    // Each side has to know the other, and `knownComments` has to be set, before `#container`
    // runs: planning reads both sides, and `#take` looks up the comments.
    original.other = revised;
    revised.other = original;
    this.knownComments = sharedComments(original.document.model, revised.document.model);
    this.changes = this.#container(original.document.body, revised.document.body);
  }

  /**
   * Works on a clone, so that dropping comments leaves the revised tree as it is. Comments that
   * the original has as well are dropped, or they would come in twice; a block that is new after
   * an edit with `moved` keeps its own.
   */
  #take(block: LosslessNode, isNew = false): LosslessNode {
    const copy = cloneTree(block);
    if (!isNew || !this.#options.moved) dropComments(copy, this.knownComments);
    this.taken.push(copy);
    return copy;
  }

  #container(original: LosslessNode, revised: LosslessNode): readonly BlockChange[] {
    // With tables switched off they leave both lists, so no step mentions them and no change is
    // planned for them. All places in the steps below count in these filtered lists.
    const isCompared = (block: LosslessNode) => this.#options.tables !== false || !hasLocalName(block, 'tbl');
    const [a, b] = [original, revised].map(holder => blocksOf(holder).filter(isCompared)) as [
      LosslessNode[],
      LosslessNode[],
    ];
    // The order matters: a pair of two separate additions first becomes an insert, and that insert
    // is then tested by `#isGone` like the others. The original's block of such a pair gets no
    // step of its own, and neither does one whose delete is filtered out; having no change, they
    // stay where they are.
    const aligned = this.#align(a, b)
      .map(
        (step): AlignmentStep =>
          step.kind === 'pair' && this.#isOtherNew(a[step.a]!, b[step.b]!)
            ? { kind: 'insert', b: step.b }
            : step,
      )
      .filter(
        step =>
          !(step.kind === 'delete' && this.#isNew(a, step.a)) &&
          !(step.kind === 'insert' && this.#isGone(b[step.b]!)),
      );
    const steps = withLastPaired(aligned, a, b);
    const ends = endsOf(steps, a, b);
    // Place in `a` behind the last block that was paired or deleted; what comes in is put before
    // that block, or at the end if there is none. For pair 0/0, insert 1, delete 1, the insertion
    // stands before `a[1]`, and only then does `next` become 2. Steps that were filtered out don't
    // move it on.
    let next = 0;
    return steps.flatMap((step, at): readonly BlockChange[] => {
      const end = ends[at]!;
      if (step.kind === 'insert') return [this.#insertion(b[step.b]!, a[next], end)];
      next = step.a + 1;
      if (step.kind === 'delete') return [this.#deletion(a[step.a]!, end)];
      return this.#pair(a[step.a]!, b[step.b]!, end, a[next]);
    });
  }

  #insertion(
    block: LosslessNode,
    before: LosslessNode | undefined,
    end: EndChange = 'inserted',
  ): BlockChange {
    // `#isMoved` is asked about the block itself, since the set holds nodes by identity and would
    // not find the copy.
    return { kind: 'insert', block: this.#take(block, true), before, end, isMoved: this.#isMoved(block) };
  }

  /**
   * `by` is the revised document's own record of the deletion, where a reviewer deleted the row or
   * cell there. Without one, the key is left out.
   */
  #deletion(block: LosslessNode, end: EndChange = 'deleted', by?: LosslessNode): BlockChange {
    return { kind: 'delete', block, end, isMoved: this.#isMoved(block), ...(by && { by }) };
  }

  #isMoved(block: LosslessNode): boolean {
    return this.#options.moved?.has(block) ?? false;
  }

  /** What moved corresponds to nothing: it went, and came elsewhere. */
  #align(a: readonly LosslessNode[], b: readonly LosslessNode[]): readonly AlignmentStep[] {
    // Aligning sees only the blocks that stayed. `ownA` and `ownB` lead from a place among those
    // back to the place in the full list.
    const stayed = (blocks: readonly LosslessNode[]) =>
      [...blocks.keys()].filter(at => !this.#isMoved(blocks[at]!));
    const [ownA, ownB] = [stayed(a), stayed(b)];
    const [keysA, keysB] = [
      ownA.map(at => this.#original.keyOf(a[at]!)),
      ownB.map(at => this.#revised.keyOf(b[at]!)),
    ];
    const found = alignParagraphs(keysA, keysB);
    const alike = this.#options.moved ? pairedInPlace(found, keysA, keysB) : found;
    const blocksAt = (blocks: readonly LosslessNode[], places: readonly number[]) =>
      places.map(at => blocks[at]!);
    const steps = pairedByControls(alike, blocksAt(a, ownA), blocksAt(b, ownB));
    const aligned: AlignmentStep[] = [];
    let [nextA, nextB] = [0, 0];
    // Puts in the moved blocks that were passed over. For `a` = A, M, B and `b` = A, B, M with M
    // moved, `ownA` is 0, 2 and `ownB` is 0, 1. The pair A/A leaves both places at 1; B/B stands
    // at 2 and 1, so M is first deleted at `a` 1; the last call inserts it at `b` 2.
    const passMoved = (toA: number, toB: number) => {
      for (; nextA < toA; nextA++) aligned.push({ kind: 'delete', a: nextA });
      for (; nextB < toB; nextB++) aligned.push({ kind: 'insert', b: nextB });
    };
    for (const step of steps) {
      const at = { a: 'a' in step ? ownA[step.a]! : nextA, b: 'b' in step ? ownB[step.b]! : nextB };
      passMoved(at.a, at.b);
      if (step.kind !== 'insert') nextA++;
      if (step.kind !== 'delete') nextB++;
      // `at` is spread last, so that places in the full lists replace those among the blocks that
      // stayed.
      aligned.push({ ...step, ...at } as AlignmentStep);
    }
    passMoved(a.length, b.length);
    return aligned;
  }

  /** Whoever goes on behind a paragraph gives the new end to that one, and all text of the next is new. */
  #isNew(blocks: readonly LosslessNode[], at: number): boolean {
    // A block that is new here is missing from the revised document because its author never had
    // it, so its delete is dropped. If a reviewer splits off a new end after "Hello" and writes
    // "World", the second paragraph keeps the old end but has an empty base text, and counts as
    // new, too.
    if (this.#options.moved) return false;
    const [before, block] = [blocks[at - 1], blocks[at]!];
    if (cameTracked(block)) return true;
    const isBehind = isParagraph(before) && cameTracked(before!);
    return isBehind && isParagraph(block) && this.#original.read(block, 'base').text === '';
  }

  /** Two people each put in a paragraph or a table there: both stand below each other. */
  #isOtherNew(a: LosslessNode, b: LosslessNode): boolean {
    // Paragraphs count as separate additions if both have text now, had none before tracking, and
    // share no record. One shared record means the same addition, changed further, and so the pair
    // stays and is compared. Tables with equal keys stay paired as well.
    if (this.#options.moved) return false;
    if (hasLocalName(a, 'tbl') && hasLocalName(b, 'tbl'))
      return cameTracked(a) && cameTracked(b) && this.#original.keyOf(a) !== this.#revised.keyOf(b);
    if (!hasLocalName(a, 'p') || !hasLocalName(b, 'p')) return false;
    const [own, theirs] = [this.#original.compared(a), this.#revised.compared(b)];
    return (
      own.text !== theirs.text &&
      own.text !== '' &&
      theirs.text !== '' &&
      this.#original.read(a, 'base').text === '' &&
      this.#revised.read(b, 'base').text === '' &&
      recordKeys(own).isDisjointFrom(recordKeys(theirs))
    );
  }

  /** Of a paragraph that only lost its end, the text goes on in the next one. */
  #isGone(revised: LosslessNode): boolean {
    return (
      wentTracked(revised) && !(hasLocalName(revised, 'p') && this.#revised.compared(revised).text !== '')
    );
  }

  /**
   * Only the kind of `a` is tested, so `b` has to be of the same kind. Other kinds of block than
   * these three give no change.
   */
  #pair(
    a: LosslessNode,
    b: LosslessNode,
    end: EndChange,
    next: LosslessNode | undefined,
  ): readonly BlockChange[] {
    if (hasLocalName(a, 'p')) return this.#paragraph(a, b, end);
    if (hasLocalName(a, 'sdt')) {
      const [content, revised] = [first(a, 'sdtContent'), first(b, 'sdtContent')];
      if (!content || !revised) return [];
      return inside([a, content], this.#container(content, revised));
    }
    if (!hasLocalName(a, 'tbl')) return [];
    // Rows can be compared only on a grid with the same number of columns. Otherwise the new table
    // comes in behind the old one, before `next`, and the old one is deleted whole.
    if (columnCount(tableGrid(a)) === columnCount(tableGrid(b)))
      return inside([a], [...this.#looks(a, b, 'tblPr', 'tblGrid'), ...this.#rows(a, b)]);
    return [this.#insertion(b, next), this.#deletion(a)];
  }

  #rows(a: LosslessNode, b: LosslessNode): readonly BlockChange[] {
    const rowsA = tableRows(a);
    // A row that one reviewer put in and another one deleted says nothing of rows that others put in there.
    const passes = (row: LosslessNode) => cameTracked(row) && wentTracked(row);
    const passing = tableRows(b).filter(passes);
    // A row that the original already records as put in and deleted again must not come back
    // because the revised document still has it as put in.
    const isGoneHere = (row: LosslessNode) =>
      cameTracked(row) && rowsA.some(own => passes(own) && wordsOf(own) === wordsOf(row));
    const rowsB = tableRows(b).filter(row => !passes(row) && !isGoneHere(row));
    const steps = alignParagraphs(
      rowsA.map(row => this.#original.rowKey(row)),
      rowsB.map(row => this.#revised.rowKey(row)),
    );
    // As in `#container`, the row before which new ones go. `deletedAs` takes `rowsA[next - 1]`,
    // so it may be called only after `next` has been set from the step.
    let next = 0;
    return steps.flatMap((step): readonly BlockChange[] => {
      const insert = (at: number) => this.#insertion(rowsB[at]!, rowsA[next]);
      const deletedAs = (other: LosslessNode) =>
        this.#deletion(rowsA[next - 1]!, 'deleted', first(first(other, 'trPr'), 'del'));
      if (step.kind === 'insert') return wentTracked(rowsB[step.b]!) ? [] : [insert(step.b)];
      next = step.a + 1;
      const row = rowsA[step.a]!;
      if (step.kind === 'delete') {
        if (!cameTracked(row)) return [this.#deletion(row)];
        // A row that was put in on this side stays, although the other side lacks it. It is
        // deleted only if the revised document holds a row with the same words that came and went,
        // and then with that row's deletion record.
        const same = wentTracked(row) ? undefined : passing.find(each => wordsOf(each) === wordsOf(row));
        return same ? [deletedAs(same)] : [];
      }
      const other = rowsB[step.b]!;
      if (wentTracked(other)) return wentTracked(row) ? [] : [deletedAs(other)];
      const [cellsA, cellsB] = [rowCells(row), rowCells(other)];
      // Cells are paired by their place, which needs equal spans. Spans 1, 2 against 2, 1 have the
      // same number of cells but differ at the first, so the row is replaced as a whole; `next` is
      // already past it, and the new row comes in behind.
      const isAlike =
        cellsA.length === cellsB.length &&
        cellsA.every((cell, at) => cellSpan(cell) === cellSpan(cellsB[at]!));
      if (!isAlike) return [insert(step.b), this.#deletion(row)];
      return [
        ...inside([row], this.#looks(row, other, 'trPr')),
        ...cellsA.flatMap((cell, at) => this.#cell([row, cell], cellsB[at]!)),
      ];
    });
  }

  #cell(path: readonly [LosslessNode, LosslessNode], revised: LosslessNode): readonly BlockChange[] {
    const [row, cell] = path;
    // Columns that a reviewer of the copy deleted are still there, with their records.
    const gone = first(first(revised, 'tcPr'), 'cellDel');
    // If the original's cell is marked as deleted, too, there is nothing left to do. The deletion
    // is a change within the row, so its path ends there and not at the cell.
    if (gone)
      return first(first(cell, 'tcPr'), 'cellDel')
        ? []
        : inside([row], [this.#deletion(cell, 'deleted', gone)]);
    return inside(path, [...this.#looks(cell, revised, 'tcPr'), ...this.#container(cell, revised)]);
  }

  /**
   * Where the revised block has no such properties but the original's look differs, an empty
   * element stands for them, so that the change still carries something to set.
   */
  #looks(a: LosslessNode, b: LosslessNode, ...names: readonly LookName[]): readonly BlockChange[] {
    if (this.#options.formatting === false) return [];
    return names
      .filter(name => looksChanged(first(a, name), first(b, name)))
      .map(name => ({ kind: 'look', name, revised: this.#take(first(b, name) ?? create(name)) }));
  }

  #paragraph(a: LosslessNode, b: LosslessNode, end: EndChange): readonly BlockChange[] {
    this.paragraphs.push([a, b]);
    const theirs = this.#revised.compared(b);
    const viewOf = this.#options.moved ? finalView : combinedView;
    const seen = viewOf(this.#original, a, this.#revised, b, this.#options);
    const { view, accepted, compared: own, edits } = seen;
    // The offsets of `edits` count in the text of the view, so `own` has to come from the view and
    // not from `compared(a)`.
    const kept = keptStretches(own.text, theirs.text, edits);
    this.#pairNotes(own, theirs, edits);
    // Equal markup on both sides spares the comparison of settings and fonts.
    const isFormatCompared = this.#options.formatting !== false && serialize(a) !== serialize(b);
    const isSetAnew = isFormatCompared && !isSetAlike(a, b) && !isOwnSetting(a, b);
    const fonts = isFormatCompared ? this.#fontRanges(a, b, own, kept) : [];
    // An end that the revised document deleted with a record goes here as well, unless it is
    // already recorded as deleted.
    const ends = end === 'kept' && wentTracked(b) && !wentTracked(a) ? 'deleted' : end;
    // A comment that the original lacks makes a change of a paragraph even where its text and
    // looks are equal.
    const hasComments = commentMarkers(b).some(({ id }) => !this.knownComments.has(id));
    if (edits.length === 0 && fonts.length === 0 && !isSetAnew && ends === 'kept' && !hasComments) return [];
    // Copied only after the early return, so that `taken` holds nothing from unchanged paragraphs.
    const revised = this.#take(b);
    return [
      {
        kind: 'paragraph',
        block: a,
        revised,
        edits,
        fonts,
        isSetAnew,
        end: ends,
        view,
        ...(accepted && { accepted }),
      },
    ];
  }

  /**
   * Compares looks only in the stretches that both texts keep; replaced text is no part of them.
   */
  #fontRanges(
    a: LosslessNode,
    b: LosslessNode,
    own: ComparedParagraph,
    kept: readonly Stretch[],
  ): readonly FormatRange[] {
    const [original, revised] = [this.#original, this.#revised];
    const mine = readingFonts(original.document, original.indexOf(a));
    const theirs = readingFonts(revised.document, revised.indexOf(b));
    if (mine.length === 0 || theirs.length === 0) return [];
    const [from, to] = this.#inOneStyle(a, b, mine, theirs);
    return kept
      .flatMap(stretch => inCarets(stretch, own, revised.compared(b)))
      .flatMap(stretch => formatRanges(from, to, stretch));
  }

  /** Both texts as they look in the style that the paragraph is going to have. */
  #inOneStyle(
    a: LosslessNode,
    b: LosslessNode,
    mine: readonly ReadingFont[],
    theirs: readonly ReadingFont[],
  ): readonly [readonly ReadingFont[], readonly ReadingFont[]] {
    // If the styles differ, one side is recalculated to the other's style. For "Quote" against
    // "Body", where the paragraph ends up as "Body", the original's fonts are moved from "Quote"
    // to "Body". What the style itself brings is then not reported again as formatting of the
    // text.
    const [own, other, joined] = [styleOf(a), styleOf(b), joinedStyle(a, b)];
    if (own === other) return [mine, theirs];
    const [before, after] = [
      styleFont(this.#original.document, own),
      styleFont(this.#revised.document, other),
    ];
    return joined === own
      ? [mine, restyledFonts(theirs, after, before)]
      : [restyledFonts(mine, before, after), theirs];
  }

  /**
   * References within an edit are left out on both sides, and the rest are paired by order, not by
   * id. If the original has notes 2 and 3 and an edit removes the reference to 2, the lists are 3
   * and, say, the revised document's 2, which become one pair. Different kinds at the same place
   * are not paired.
   */
  #pairNotes(a: ComparedParagraph, b: ComparedParagraph, edits: readonly TextEdit[]): void {
    const [own, theirs] = [
      notesIn(a, from => edits.some(({ start, end }) => from >= start && from < end)),
      notesIn(b, from => edits.some(({ at, atEnd }) => from >= at && from < atEnd)),
    ];
    for (const [at, { kind, id }] of own.entries())
      if (theirs[at]?.kind === kind) this.notes.push({ kind, original: id, revised: theirs[at].id });
  }
}

/**
 * Without changes there is no wrapper either, so an unchanged table or cell leaves nothing in the
 * plan, however deep it lies.
 */
const inside = (path: readonly LosslessNode[], changes: readonly BlockChange[]): readonly BlockChange[] =>
  changes.length > 0 ? [{ kind: 'inside', path, changes }] : [];

/** All that a row says, deleted or not. */
const wordsOf = (row: LosslessNode): string => walk(row, 'p').map(paragraphText).join('\t');

/**
 * `from` is the item's offset in the compared text, the same count that the edits use. The kind is
 * the element's name without its ending: `footnoteReference` gives `footnote`. A reference without
 * an id is passed over.
 */
function notesIn(
  { items }: ComparedParagraph,
  isChanged: (from: number) => boolean,
): readonly { readonly kind: NotePair['kind']; readonly id: string }[] {
  return items.flatMap(({ item, text, from }) => {
    if (text === '' || !item.atomic || isChanged(from)) return [];
    const mark = elements(item.node).find(each => /^(?:foot|end)noteReference$/.test(localName(each)));
    const id = attribute(mark, 'id');
    return mark && id ? [{ kind: localName(mark).replace('Reference', '') as NotePair['kind'], id }] : [];
  });
}
