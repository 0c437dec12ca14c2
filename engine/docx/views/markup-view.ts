// The document as a review view shows it: changes marked, or carried out, or taken back.
import type { WordDocumentModel } from '#docx/model/document.ts';
import { paragraphLength, type WordParagraph } from '#docx/model/paragraph.ts';
import type { LeftOut, RevisionMark, WordMath, WordTextRun } from '#docx/model/run.ts';
import type { WordTableRow } from '#docx/model/table.ts';
import type { ShowChange } from '#math/model/read-math.ts';
import { objectFrames } from './framed-objects.ts';
import { mapStories, type StoryView } from './map-stories.ts';
import {
  defaultStyle,
  hiddenInView,
  type MarkupOptions,
  marked,
  markedLetters,
  markOf,
  removesText,
} from './markup-options.ts';
import { isChangedMath, leftOutOfMath, mathRevision } from './math-revisions.ts';
import { objectName } from './object-names.ts';
import { reviewerColors } from './reviewer-colors.ts';
import { type IsGone, withShownNumbers } from './shown-numbers.ts';

/**
 * Shared by the views whose options give no `authorColor`.
 */
const nobodysColor = reviewerColors([]);

/** Without review options a document reads as it was saved, less its tracked deletions. */
export function withoutRemovedText(doc: WordDocumentModel): WordDocumentModel {
  // `plainView` is built once for the module, because the copies are remembered per view object: a
  // new view on each call would give new records, and layout would do everything again.
  return mapStories(doc, plainView);
}

const hidesRemoved = (revision: RevisionMark | undefined) => revision !== undefined && removesText(revision);

/**
 * Insertions and moved-in text come back as the very run that they were, so a paragraph with no
 * other changes stays the same record. As no `losesMark` is given, a paragraph whose end was
 * deleted isn't joined with the next one.
 */
const plainView: StoryView = {
  ...paragraphView(
    run => (hidesRemoved(run.revision) ? undefined : run),
    revision => (hidesRemoved(revision) ? 'hidden' : undefined),
  ),
  hidesObject: hidesRemoved,
  hidesRow: row => hidesRemoved(row.revision),
  hidesCell: cell => hidesRemoved(cell.revision),
};

/** Cells that were put in or taken out by themselves. */
const insertedFill = '#DCEBFA';
const deletedFill = '#FBE0E6';

/** Views of equal options are one view, so that turning to another and back finds every copy again. */
const views: { readonly options: MarkupOptions; readonly view: StoryView }[] = [];
const MARKUP_MEMOS = 6;

export function applyMarkupView(doc: WordDocumentModel, options: MarkupOptions): WordDocumentModel {
  // The list runs from the view used longest ago to the latest. A hit is taken out and put back at
  // the end, so `shift` drops the one that was idle longest: with six views held, a seventh
  // different one pushes out the first. The default in the destructuring runs only on a miss, so a
  // hit builds no new view.
  const at = views.findIndex(each => sameMarkupOptions(each.options, options));
  const [found = { options, view: markupView(options) }] = at < 0 ? [] : views.splice(at, 1);
  views.push(found);
  if (views.length > MARKUP_MEMOS) views.shift();
  // Where all changes show, no item is left out, and nobody has to look for any.
  const { view, authors, insertionsAndDeletions } = options;
  // An empty `authors` list counts as a filter too: it shows nobody's changes as changes, so
  // numbers have to be looked at.
  const showsAll = view === 'all' && !authors && insertionsAndDeletions !== false;
  return mapStories(showsAll ? doc : withShownNumbers(doc, leavesOut(options)), found.view);
}

/** Whether a paragraph’s end, a row or a cell isn’t there. No balloon can tell of them, and no look hides them. */
function leavesOut({ style: _, ...options }: MarkupOptions): IsGone {
  // The style is already taken off and balloons are turned off here. In the view `all`, a deleted
  // paragraph end therefore stays although its text stands in a balloon; only a switch for
  // insertions and deletions or an author filter can still take it away.
  const besideText = { ...options, deletionsInBalloons: false };
  return revision => revision !== undefined && hiddenInView(revision, besideText);
}

/**
 * Authors are compared name by name and in order, all else by identity. A `style` or `authorColor`
 * made anew for each call therefore never matches, and its view is built again. An option that is
 * absent differs from one set to `undefined`, as the number of keys differs.
 */
function sameMarkupOptions(one: MarkupOptions, other: MarkupOptions): boolean {
  if (one === other) return true;
  const keys = Object.keys(one) as (keyof MarkupOptions)[];
  if (keys.length !== Object.keys(other).length) return false;
  return keys.every(key => {
    if (key !== 'authors') return Object.hasOwn(other, key) && Object.is(one[key], other[key]);
    return (
      one.authors?.length === other.authors?.length &&
      one.authors?.every((name, at) => name === other.authors![at])
    );
  });
}

/**
 * Two questions decide how each change shows: `hiddenInView` whether it is left out, `isMarked`
 * whether it gets a look. A change for which both say no reads as ordinary text, such as an
 * insertion in the view `simple`, or one by a reviewer whom `authors` leaves out.
 */
function markupView(options: MarkupOptions): StoryView {
  const { view, authors, authorColor = nobodysColor, style = defaultStyle, insertionsAndDeletions } = options;
  const marks = view === 'all' && insertionsAndDeletions !== false;
  const isMarked = ({ author }: RevisionMark) => marks && (!authors || authors.includes(author));
  const showMath: ShowChange = ({ type, ...made }) => {
    const revision = mathRevision(type, made);
    if (hiddenInView(revision, options)) return { isHidden: true };
    if (!isMarked(revision)) return {};
    return { look: markedLetters(markOf(revision, style), authorColor(revision.author)) };
  };
  const withShownMath = (run: WordTextRun, math: WordMath): WordTextRun => {
    // Only removed text is told of behind an equation. In the view `original` removed text is
    // shown, so this list is empty there.
    const gone = leftOutOfMath(run, revision => removesText(revision) && hiddenInView(revision, options));
    return { ...run, math: { ...math, show: showMath }, ...(gone.length > 0 && { goneBehind: gone }) };
  };
  // Inline pictures and floating objects share this one function, and with it its memory of framed
  // copies.
  const frame = objectFrames(revision => (isMarked(revision) ? authorColor(revision.author) : undefined));
  const showRun = (changed: WordTextRun): WordTextRun | undefined => {
    // The old font has to be in place before the marks are worked out, since `marked` builds on
    // `run.font`.
    const run = view === 'original' && changed.formatChange ? asBefore(changed) : changed;
    const { revision, math } = run;
    if (revision && hiddenInView(revision, options)) return undefined;
    const shown = math && isChangedMath(math.node) ? withShownMath(run, math) : run;
    if (!revision || !isMarked(revision)) return shown;
    const font = marked(run.font, markOf(revision, style), authorColor(revision.author));
    const { inlineImage } = shown;
    // With the marks `none` and `hidden`, `marked` gives back the font it got, and the run can
    // stay the same record.
    if (!inlineImage) return font === run.font ? shown : { ...shown, font };
    return { ...shown, font, inlineImage: frame(inlineImage, revision) };
  };
  // No balloon can tell of a row: it stays in its place.
  const besideText = { ...options, deletionsInBalloons: false };
  const isGone = leavesOut(options);
  // Unlike `isGone`, this heeds the style: where deletions are marked `hidden`, a deleted row
  // goes, while a deleted paragraph end stays.
  const hidesCells = (revision: RevisionMark | undefined) =>
    revision !== undefined && hiddenInView(revision, besideText);
  return {
    hidesObject: hidesCells,
    showObject: frame,
    ...paragraphView(
      showRun,
      revision => (hidesCells(revision) ? 'hidden' : isMarked(revision) ? 'framed' : undefined),
      ({ markRevision }) => isGone(markRevision),
      view === 'original' ? setAsBefore : undefined,
    ),
    // Before a table there is no next paragraph to run on into. One whose end is gone may vanish
    // only if nothing but its label is left; otherwise its remaining text still needs a place.
    hidesBeforeTable: ({ markRevision, runs }) =>
      isGone(markRevision) && runs.every(run => isLabel(run) || !showRun(run)),
    hidesRow: (row: WordTableRow) => hidesCells(row.revision),
    tellsOfRows: view === 'simple',
    hidesCell: cell => hidesCells(cell.revision),
    // The fill follows the kind of change, not the reviewer. Rows without text are asked about
    // here as well, with the row's own revision.
    cellFill: ({ revision }) => {
      if (!revision || !isMarked(revision)) return undefined;
      return removesText(revision) ? deletedFill : insertedFill;
    },
    rowRun: ({ revision }) => {
      if (!revision || !isMarked(revision)) return undefined;
      const look = markOf(revision, style);
      const color = authorColor(revision.author);
      // This runs over cells that the view has already shown, so the row's mark is laid over fonts
      // that may have marks of their own.
      return run => (run.text === '' ? run : { ...run, font: marked(run.font, look, color) });
    },
  };
}

/**
 * Call it only for a run that has a `formatChange`.
 */
const asBefore = ({ formatChange, ...run }: WordTextRun): WordTextRun => ({
  ...run,
  font: formatChange!.font,
});

/** Where the paragraph was none of a list, its label goes as well. */
function setAsBefore(paragraph: WordParagraph): WordParagraph {
  const { settingChange, runs } = paragraph;
  if (!settingChange) return paragraph;
  const { style, isListed } = settingChange;
  return { ...paragraph, style, runs: isListed ? runs : runs.filter(run => !isLabel(run)) };
}

/**
 * Shows paragraphs run by run; a run that gives nothing is left out. A paragraph whose mark is left out runs on into the
 * next one, and takes its looks.
 */
function paragraphView(
  showRun: (run: WordTextRun) => WordTextRun | undefined,
  objectView: (revision: RevisionMark) => 'hidden' | 'framed' | undefined,
  losesMark: (paragraph: WordParagraph) => boolean = () => false,
  setting: (paragraph: WordParagraph) => WordParagraph = paragraph => paragraph,
): StoryView {
  // Both memories go by the identity of the source paragraph, so paragraphs must be replaced,
  // never changed in place.
  const shown = new WeakMap<WordParagraph, WordParagraph>();
  const joined = new WeakMap<
    WordParagraph,
    { readonly parts: readonly WordParagraph[]; readonly whole: WordParagraph }
  >();
  // Another record tells layout that something else hangs on the paragraph.
  const withObjects = (paragraph: WordParagraph): WordParagraph => {
    const views = paragraph.objectChanges?.map(objectView) ?? [];
    // The joined string keeps the order of the objects, with a blank for one that shows plainly:
    // hidden, plain and framed give `hidden,,framed`.
    return views.some(Boolean) ? { ...paragraph, objectView: views.join() } : paragraph;
  };
  const show = (paragraph: WordParagraph): WordParagraph => {
    let found = shown.get(paragraph);
    if (!found) shown.set(paragraph, (found = showParagraph(setting(withObjects(paragraph)), showRun)));
    return found;
  };
  const join = (parts: readonly WordParagraph[]): WordParagraph => {
    const last = parts.at(-1)!;
    const known = joined.get(last);
    // The key is the last part alone, so the parts before it must be compared too: an edit in the
    // first of them leaves the last one as it was.
    if (known?.parts.length === parts.length && known.parts.every((part, at) => part === parts[at]))
      return known.whole;
    // Each part starts where those before it end: lengths of 5, 3 and 4 give the starts 0, 5 and
    // 8. The source parts are measured, not the shown ones, so that offsets still count text that
    // is left out.
    let length = 0;
    const starts = parts.map(part => {
      length += paragraphLength(part);
      return length - paragraphLength(part);
    });
    const runs = parts.flatMap((part, at): readonly (WordTextRun | LeftOut)[] => {
      const { runs: own, goneText = [] } = show(part);
      const { markRevision: change } = part;
      const text = own.filter(run => !isLabel(run)).map(run => runBehind(run, starts[at]!));
      // Each end that was left out between two parts becomes a gap with empty text. The last part
      // keeps its end and adds none.
      return [...goneText, ...text, ...(change && at < parts.length - 1 ? [{ change, text: '' }] : [])];
    });
    // One paragraph has one label.
    const whole = {
      ...last,
      ...withGaps([...show(last).runs.filter(isLabel), ...runs]),
      joined: parts.map(({ source }, at) => ({ source, start: starts[at]! })),
    };
    joined.set(last, { parts, whole });
    return whole;
  };
  return {
    copies: new WeakMap(),
    runsOn: losesMark,
    paragraphs(paragraphs) {
      if (!paragraphs.some(losesMark)) return paragraphs.map(show);
      const result: WordParagraph[] = [];
      let open: WordParagraph[] = [];
      for (const [at, paragraph] of paragraphs.entries()) {
        open.push(paragraph);
        // Paragraphs gather in `open` until one keeps its end. If only A of A, B and C loses its
        // end, the result is A with B, then C. The last paragraph closes its group even when its
        // end is gone, as nothing follows it to run on into; so `open` is empty after the loop.
        if (losesMark(paragraph) && at < paragraphs.length - 1) continue;
        result.push(open.length === 1 ? show(paragraph) : join(open));
        open = [];
      }
      return result;
    },
  };
}

function showParagraph(
  paragraph: WordParagraph,
  showRun: (run: WordTextRun) => WordTextRun | undefined,
): WordParagraph {
  const { runs } = paragraph;
  const isChanged = ({ revision, formatChange, math }: WordTextRun) =>
    revision ?? formatChange ?? (math && isChangedMath(math.node));
  // Returning the same record here and below spares layout the work for paragraphs that the view
  // doesn't alter.
  if (!runs.some(isChanged)) return paragraph;
  const shown = runs.map(run => showRun(run) ?? leftOut(run));
  return shown.every((run, at) => run === runs[at]) ? paragraph : { ...paragraph, ...withGaps(shown) };
}

/**
 * `showRun` gives nothing only for a run with a revision, on which `revision!` relies.
 */
function leftOut(run: WordTextRun): LeftOut {
  const { revision, text, source } = run;
  const object = objectName(run);
  return {
    change: revision!,
    text,
    ...(source.offset !== undefined && { offset: source.offset }),
    ...(object && { object }),
    ...(run.noteReference && { note: source.address }),
  };
}

/** The runs of a paragraph, of which the ones beside a gap know what was there. */
function withGaps(shown: readonly (WordTextRun | LeftOut)[]): Pick<WordParagraph, 'runs' | 'goneText'> {
  // A gap is handed to the next text run, and a label in between is passed over. From label, gap
  // x, run B and gap y comes the label, then B with x in `goneBefore` and y in `goneBehind`.
  const runs: WordTextRun[] = [];
  let gone: LeftOut[] = [];
  for (const each of shown) {
    if ('change' in each) gone.push(each);
    else if (gone.length === 0 || isLabel(each)) runs.push(each);
    else {
      runs.push({ ...each, goneBefore: gone });
      gone = [];
    }
  }
  const last = runs.at(-1);
  if (gone.length === 0) return { runs };
  // No text run is left that could hold the gap, so the paragraph itself does.
  if (!last || isLabel(last)) return { runs, goneText: gone };
  // The last run is copied, since it may be the document's own record.
  return { runs: [...runs.slice(0, -1), { ...last, goneBehind: [...(last.goneBehind ?? []), ...gone] }] };
}

/** The run in a paragraph that has more text before it. */
const runBehind = (run: WordTextRun, length: number): WordTextRun =>
  length === 0 || run.source.offset === undefined
    ? run
    : { ...run, source: { ...run.source, offset: run.source.offset + length } };

/**
 * The tab behind a number belongs to the label: both must go or stay together when paragraphs are
 * joined or a list is undone.
 */
const isLabel = ({ numberingMarker, numberingMarkerTab }: WordTextRun) =>
  numberingMarker || numberingMarkerTab;
