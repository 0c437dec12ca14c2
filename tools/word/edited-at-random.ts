// One document edited at random, and where its kept reading or pages stop being those of a new start.
import { isDeepStrictEqual } from 'node:util';
import { OfficePackage } from '#core/package/office-package.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { formatParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { alignment } from '#docx/edit/format/paragraph-changes.ts';
import { fontSize } from '#docx/edit/format/run-changes.ts';
import { moveLevels } from '#docx/edit/lists/list-levels.ts';
import { toggleList } from '#docx/edit/lists/toggle-list.ts';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { insertBreak, insertSectionBreak } from '#docx/edit/sections/breaks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { applyStyle } from '#docx/edit/styles/apply-style.ts';
import { outsideObjects } from '#docx/edit/text/object-spans.ts';
import { moveParagraphs } from '#docx/edit/typing/move-paragraphs.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Scene } from '#types/scene.ts';

/**
 * Drawn from by position in the table, so adding, removing or reordering entries changes what a
 * given seed does. The key also names the command for the session and in the told steps.
 */
const edits: Readonly<Record<string, WordCommand>> = {
  typed: replaceSelection('typed '),
  'typed a page': replaceSelection('many words '.repeat(400)),
  deleted: replaceSelection(''),
  'pasted lines': replaceSelection('a\nb\tc\nd'),
  Enter: newParagraph,
  'moved down': moveParagraphs(1),
  'moved up': moveParagraphs(-1),
  numbered: toggleList('number'),
  bullet: toggleList('bullet'),
  'next level': moveLevels(1),
  heading: applyStyle('Heading1'),
  centered: formatParagraphs(alignment('center')),
  'larger text': formatText(fontSize(20)),
  footnote: insertNote('footnote', 'a note'),
  endnote: insertNote('endnote', 'a note'),
  'page break': insertBreak('page'),
  'section on a new page': insertSectionBreak('nextPage'),
  'section on an odd page': insertSectionBreak('oddPage'),
  'section in the page': insertSectionBreak('continuous'),
};

const views: Readonly<Record<string, ViewOptions>> = {
  'as saved': {},
  'All Markup': { markup: { view: 'all' } },
  'Simple Markup': { markup: { view: 'simple' } },
  'No Markup': { markup: { view: 'none' } },
  Original: { markup: { view: 'original' } },
  'hidden text': { hiddenText: 'shown' },
};

/** Longer documents would be compared too seldom. */
const mostPages = 60;

/** A small generator, so that a failure can be repeated. */
function randomBelow(seed: number): (below: number) => number {
  let state = seed;
  return below => {
    // Math.imul multiplies in 32 bits but may give a negative number; `>>> 0` brings the sum back
    // to 0 up to 2^32 - 1, without which an index could be negative. From seed 0 the first state
    // is 1013904223, about 0.236 of the range, so random(3) gives 0.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    // Scaling takes the high bits, as the low bits of such a generator repeat after few draws. The
    // result stays below `below`, and is 0 for 0.
    return Math.floor((state / 2 ** 32) * below);
  };
}

/** The last steps before the first difference, and what differs; nothing when all stayed right. */
export function editedAtRandom(model: WordDocumentModel, seed: number, steps: number): string | undefined {
  // All choices come from this one generator, so one more or one fewer draw anywhere shifts every
  // later choice of a seed.
  const random = randomBelow(seed);
  const oneOf = <Value>(all: Readonly<Record<string, Value>>) =>
    Object.entries(all)[random(Object.keys(all).length)]!;
  const session = new WordEditorSession(model);
  // Kept through all steps and only updated, so that whatever it carries over from earlier
  // versions can be compared with a new layout.
  const pages = new WordPages(session.document.model, nodeMeasurer());
  let view: ViewOptions = {};
  const done: string[] = [];

  const place = (paragraph: number): WordPosition => {
    const { node, text } = session.document.paragraph(paragraph)!;
    return { paragraph, offset: outsideObjects(node, random(text.length + 1)) };
  };
  const edit = () => {
    const { paragraphCount } = session.document;
    // random(0) would still give 0, and place would then take apart a paragraph that doesn't
    // exist.
    if (paragraphCount === 0) return;
    const anchor = place(random(paragraphCount));
    // Two times in three a caret, otherwise a selection reaching up to three paragraphs on: from
    // paragraph 3 of 5, a draw of 3 gives min(6, 4) = 4. Within one paragraph the focus may come
    // before the anchor.
    const focus = random(3) ? anchor : place(Math.min(anchor.paragraph + random(4), paragraphCount - 1));
    session.select({ anchor, focus });
    const [name, command] = oneOf(edits);
    const track = random(3) === 0 && { author: 'Ann', date: '2026-01-01T00:00:00Z' };
    done.push(
      `${name} at ${anchor.paragraph}:${anchor.offset}-${focus.paragraph}:${focus.offset}${track ? ', tracked' : ''}`,
    );
    try {
      session.run(name, command, {
        labelsLater: random(2) === 0,
        mayStayUnmarked: true,
        ...(track && { track }),
      });
    } catch (error) {
      // A refusal is an expected outcome, and the step goes on to layout and comparison. Other
      // errors end the run.
      if (!(error instanceof UserFacingError)) throw error;
      done.push('refused');
    }
  };
  const others: Readonly<Record<string, () => unknown>> = {
    undone: () => session.undo(),
    redone: () => session.redo(),
    'another view': () => {
      const [name, chosen] = oneOf(views);
      done.push(name);
      view = chosen;
    },
    'another story': () => {
      const stories = storiesOf(session.document.model);
      // With no stories the draw finds nothing, and the current story stays open.
      session.openStory(stories[random(stories.length)] ?? session.document.story);
    },
    'back in the text': () => session.openStory({ part: model.part, address: BODY }),
  };

  for (let step = 0; step < steps; step++) {
    if (random(3)) edit();
    else {
      const [name, act] = oneOf(others);
      done.push(name);
      act();
    }
    pages.update(session.document.model, view);
    // Stops the layout up to four pages short of the count after the update, so that the next edit
    // can meet unfinished pages: 12 pages and a draw of 3 stop at 9. A short document may give
    // zero or less, which is reached at once.
    const halfway = pages.count - random(5);
    pages.layOut(() => pages.count >= Math.min(halfway, mostPages));
    // Two steps in three go uncompared, so a difference may stem from an earlier step than the
    // last; hence the eight latest entries are told.
    if (random(3)) continue;
    // The reading goes first because it counts the lists; the model for the pages is fetched only
    // after that.
    const different = staleReading(session) ?? stalePages(session.document.model, view, pages);
    if (different) return `${different}, after ${done.slice(-8).join('; ')}`;
  }
  return undefined;
}

/** What names the version, or is only kept for the next reading. */
const comparable = ({ package: _, emptyParagraphFonts: __, blockKeys, ...rest }: WordDocumentModel) => ({
  ...rest,
  keys: Object.fromEntries(blockKeys.lists),
});

function staleReading(session: WordEditorSession): string | undefined {
  session.countLists();
  const { model } = session.document;
  const { blockKeys } = model;
  // The kept keys are handed to the new reading, since comparable sets the keys of both side by
  // side.
  const anew = parseDocx(OfficePackage.fromParts(model.package.partVersions()), { blockKeys });
  return difference(comparable(model), comparable(anew), 'the document');
}

function stalePages(model: WordDocumentModel, view: ViewOptions, pages: WordPages): string | undefined {
  // Counting the lists may have changed the model since the update in the loop.
  pages.update(model, view);
  pages.layOut(() => pages.count > mostPages);
  const anew = new WordPages(model, nodeMeasurer(), view);
  anew.layOut(() => anew.count > mostPages);
  // Layout stops beyond mostPages, and two unfinished layouts can't be compared by their count.
  if (!pages.isComplete || !anew.isComplete) return undefined;
  if (pages.count !== anew.count) return `${pages.count} pages, which should be ${anew.count}`;
  for (let page = 0; page < anew.count; page++) {
    const found = difference(drawn(pages.shownScene(page)), drawn(anew.shownScene(page)), `page ${page + 1}`);
    if (found) return found;
  }
  return undefined;
}

/** A page stays the same record while only the places of what the reader said move: the model tells those. */
const drawn = ({ diagnostics: _, ...scene }: Scene) => scene;

/** The way to the first value that differs, and both. Places may differ by what adding up in another order gives. */
function difference(ours: unknown, anew: unknown, name: string): string | undefined {
  if (isDeepStrictEqual(ours, anew)) return undefined;
  // Holds for every number: 0.1 + 0.2 against 0.3 passes.
  if (typeof ours === 'number' && typeof anew === 'number' && Math.abs(ours - anew) < 1e-6) return undefined;
  if (isRecord(ours) && isRecord(anew)) {
    // Keys of both sides, so that a value missing from either is found. Arrays go by index: [1]
    // against [1, 2] differs at `.1`, undefined against 2.
    const keys = new Set([...Object.keys(ours), ...Object.keys(anew)]);
    return keys
      .values()
      .map(key => difference(ours[key], anew[key], `${name}.${key}`))
      .find(Boolean);
  }
  // JSON.stringify gives undefined for undefined; String turns that into text that can be cut.
  const text = (value: unknown) => String(JSON.stringify(value)).slice(0, 80);
  return `${name} is ${text(ours)}, which should be ${text(anew)}`;
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
