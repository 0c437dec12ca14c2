// A document as print and export take it: as it will be, with all that was said about it beside its pages, or only that.
import { commentText } from '#docx/edit/comments/change-comment.ts';
import { discussionsIn } from '#docx/edit/comments/discussions.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { hasChanges } from '#docx/edit/review/listed-changes.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { balloonScene, balloonSheets, heightOn } from '#docx/output/balloons/balloon-page.ts';
import { commentLabels } from '#docx/output/balloons/comment-labels.ts';
import type { PaperBalloon } from '#docx/output/balloons/place-balloons.ts';
import { headingsOf, mainLanguage } from '#docx/output/headings.ts';
import { linkPlaces } from '#docx/output/link-places.ts';
import { paperSides } from '#docx/output/paper-sides.ts';
import { pdfStructure } from '#docx/output/pdf-structure.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import type { PageLayout, PrintedPages } from '#pages/output/printed-pages.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { type Balloon, balloonsOn } from '#pages/word/comments/balloon-places.ts';
import { type CommentedPages, commentMarks, shownComments } from '#pages/word/comments/comment-places.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { booklet } from './booklet.ts';
import { listedMarkup } from './listed-markup.ts';
import type { WordPrintSettings } from './print-settings.tsx';

/**
 * `printedDocument` compares its `layout` argument with these ids, so they must match the strings
 * used there.
 */
const withMarkup: PageLayout = { id: 'markup', label: tr('Document with markup') };
const final: PageLayout = { id: 'final', label: tr('Document without markup') };
const list: PageLayout = { id: 'list', label: tr('List of markup') };

/** What can be chosen; nothing for a document in which nobody changed or said anything. What is shown comes first. */
export function paperLayouts({ session: { document }, options }: WordEditor): readonly PageLayout[] {
  if (document.model.comments.length === 0 && !hasChanges(document.model)) return [];
  // The order matters beyond the menu: `printedDocument` takes the first entry when no layout is
  // named.
  return options.markup?.view === 'all' ? [withMarkup, final, list] : [final, withMarkup, list];
}

/**
 * Settles the layout, lays out the pages or borrows those of the window, then wraps them step by
 * step: balloons, empty sides, booklet. `chosen` stays undefined when no layout is named and the
 * document has neither comments nor changes.
 */
export function printedDocument(
  view: WordEditor,
  layout?: string,
  { hiddenText, booklet: isBooklet }: Partial<WordPrintSettings> = {},
): PrintedPages {
  const { model } = view.session.document;
  const chosen = layout ?? paperLayouts(view)[0]?.id;
  // Hidden text and entry codes are taken out of the window's options, so showing them on screen
  // does not put them on paper. Hidden text is printed only if the print settings ask for it.
  const { markup, hiddenText: _hidden, entryCodes: _codes, ...others } = view.options;
  const options: ViewOptions = {
    ...others,
    ...(hiddenText && { hiddenText: 'printed' }),
    markup: chosen === 'final' || !chosen ? { view: 'none' } : { ...markup, view: 'all' },
  };
  const showsMore = view.options.hiddenText !== undefined || view.options.entryCodes === true;
  // The window's own pages can serve only if there is no markup to choose about and hidden text
  // and codes play no part. Otherwise the document is laid out anew with `options`.
  const isAsShown = !chosen && !hiddenText && !showsMore;
  const pages = isAsShown ? shownPages(view) : ownPages(model, options);
  const own = { pages, document: new WordEditingDocument(model), markup: options.markup };
  // The list returns before the steps below, so it gets neither empty sides nor a booklet, even if
  // one was asked for.
  if (chosen === 'list') return listedMarkup(own);
  const whole = paperOf(model, pages);
  // Balloons come first, because `withEmptySides` counts on any extra sheets lying behind the
  // document's own pages.
  const sides = withEmptySides(chosen === 'markup' ? withBalloons(own, whole) : whole, pages);
  // The first page decides both the paper size and the side of the binding. `booklet` returns only
  // a count and pages, so headings, structure and destinations are not carried along.
  return isBooklet ? booklet(sides, pages.size(0), pages.page(0).section.bidi) : sides;
}

/** A document that no window shows, as it will be. */
export function printedModel(model: WordDocumentModel): PrintedPages {
  const pages = ownPages(model, { markup: { view: 'none' }, locale: region() });
  return withEmptySides(paperOf(model, pages), pages);
}

function shownPages({ pages }: WordEditor): WordPages {
  // The condition never comes true, so it does not end the layout early; the page count is read
  // right afterwards and has to cover the whole document.
  pages.layOutUntil(() => false);
  return pages.pages;
}

/** The window goes on showing what it shows. */
function ownPages(model: WordDocumentModel, options: ViewOptions): WordPages {
  const pages = new WordPages(model, pageMeasurer(), options);
  pages.layOut();
  return pages;
}

function paperOf(model: WordDocumentModel, pages: WordPages): PrintedPages {
  const lang = mainLanguage(model);
  return {
    count: pages.count,
    // Scenes are made one at a time, when a page is asked for.
    page: index => pages.printedScene(index),
    headings: headingsOf(model),
    structure: pdfStructure(model),
    destinations: linkPlaces(model, pages),
    ...(lang && { info: { lang } }),
  };
}

/** Sheets of paper begin with the pages that the document wants on their fronts. */
function withEmptySides(whole: PrintedPages, pages: WordPages): PrintedPages {
  // Holds a page index for each side of paper, or undefined for a side left empty. With two pages
  // and sides [0, undefined, 1], `more` is 1, and a link to page 1 must now lead to side 2.
  const sides = paperSides(pages);
  const more = sides.length - pages.count;
  if (more === 0) return whole;
  return {
    ...whole,
    count: whole.count + more,
    destinations: whole.destinations!.map(([name, page, top]) => [name, sides.indexOf(page), top] as const),
    // In the same example a whole of three, its last a sheet of balloons, grows to four: index 3
    // lies past the sides and leads back to 3 - 1 = 2, that sheet.
    page(index) {
      // Behind the document's own pages come those of its balloons.
      const page = index < sides.length ? sides[index] : index - more;
      if (page !== undefined) return whole.page(page);
      // An empty side takes the size of the page after it, which requires that a page follows each
      // empty side.
      return { ...pages.size(sides[index + 1]!), units: 'pt', primitives: [], diagnostics: [] };
    },
  };
}

/** Changes that stand in the text need no balloons: without any, pages keep their size. */
function withBalloons(source: CommentedPages, whole: PrintedPages): PrintedPages {
  const { pages, document, markup } = source;
  const comments = shownComments(document.model, markup);
  const texts = commentTexts(document.model);
  // One set serves all pages, handed to `balloonsOn` in page order.
  const told = new Set<string>();
  // Balloons are sorted by the height of their place while each is still a group, and flattened
  // afterwards, so replies stay behind their comment. A group without a place on this page counts
  // as height 0 and comes first.
  const found = Array.from({ length: pages.count }, (_, page) => ({
    ...pages.size(page),
    balloons: balloonsOn(source, page, comments, told)
      .map(each => onPaper(source, page, each, texts))
      .toSorted(([one], [other]) => (one?.at?.y ?? 0) - (other?.at?.y ?? 0))
      .flat(),
  }));
  if (found.every(({ balloons }) => balloons.length === 0)) return whole;
  // Sheets may outnumber the pages. The destinations look up `sheets[page]` directly, so the
  // sheets of the document's pages must come first and in order, and their heights are converted
  // because a page may sit differently on its sheet.
  const sheets = balloonSheets(found, pages.measure);
  return {
    ...whole,
    count: sheets.length,
    destinations: whole.destinations!.map(
      ([name, page, top]) => [name, page, heightOn(sheets[page]!, top)] as const,
    ),
    page(index) {
      const { page } = sheets[index]!;
      // A sheet that only continues balloons has no page, and so no scene of its own.
      const own = page === undefined ? undefined : shaded(pages.printedScene(page), source, page);
      return balloonScene(sheets[index]!, own);
    },
  };
}

/**
 * Puts the colored areas of comments beneath the content of the page, since what comes first in
 * the list is painted first.
 */
function shaded(scene: Scene, source: CommentedPages, page: number): Scene {
  const marks = commentMarks(source, page).map(
    ({ x, y, width, height, color }): Primitive => ({ kind: 'rect', x, y, width, height, fill: color }),
  );
  // The color of the paper is the first thing on it.
  const paper = source.document.model.pageColor === undefined ? 0 : 1;
  // With a page color the marks go in at index 1, as at 0 the paper would cover them. `toSpliced`
  // makes a new list and leaves the given scene as it was.
  return { ...scene, primitives: scene.primitives.toSpliced(paper, 0, ...marks) };
}

type Said = Pick<PaperBalloon, 'label' | 'text'>;

/** Of each discussion what was said, one after the other. */
function commentTexts({ comments }: WordDocumentModel): ReadonlyMap<string, readonly Said[]> {
  // The map is keyed by the id of a discussion's first comment, the same id by which `onPaper`
  // looks it up.
  const labels = commentLabels(comments);
  return new Map(
    discussionsIn(comments).map(discussion => [
      discussion[0].id,
      discussion.map(each => ({ label: labels.get(each.id)!, text: commentText(each) })),
    ]),
  );
}

/**
 * Turns one balloon into as many as there are things said: one for a change, one per comment and
 * reply for a discussion, and none if the discussion is not found.
 */
function onPaper(
  { pages, markup }: CommentedPages,
  page: number,
  { at, author, says }: Balloon,
  texts: ReadonlyMap<string, readonly Said[]>,
): readonly PaperBalloon[] {
  const box = caretBox(pages, at, page);
  const color = markup?.authorColor?.(author) ?? '#808080';
  const said = 'change' in says ? [{ label: '', text: says.change.text }] : (texts.get(says.comment) ?? []);
  // Only the first entry gets a place, and only if the caret's box is on this page; replies follow
  // without one. The place is the lower edge of the box: y 100 and height 12 give 112.
  return said.map((each, index) => ({
    ...each,
    color,
    ...(box?.page === page && index === 0 && { at: { x: box.x, y: box.y + box.height } }),
  }));
}
