// The way from one tracked change to the next.
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  caretAt,
  isBefore,
  isCaret,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import { tableChangesAt, tableChangesFrom } from '#docx/edit/review/resolving/table-changes.ts';
import { authorOf, isBy, type Reviewers, settingsAt } from './changed-items.ts';
import { changesOf, ownChangesOf, wholeParagraph } from './listed-changes.ts';
import { hasTrackedMarkup } from './tracked-markup.ts';

export interface ChangePlace {
  readonly story: StoryName;
  readonly selection: WordSelection;
}

export interface ChangeHere {
  readonly start: WordPosition;
  /** Whose change it is, where nothing else is selected: others may have changed the same place in another way. */
  readonly authors: Reviewers;
}

/** The change that Accept takes for a selection. */
export function changeHere(
  document: WordEditingDocument,
  selection: WordSelection,
  reviewers?: Reviewers,
): ChangeHere {
  const { start, end } = ordered(selection);
  const found = changesOf(document, start.paragraph, reviewers).map(change => ({
    ...change,
    ...ordered(change.selection),
  }));
  const holds = found.filter(change => !isBefore(start, change.start));
  const around =
    holds.find(change => isBefore(start, change.end)) ??
    (isCaret(selection) ? holds.find(change => !isBefore(change.end, start)) : undefined);
  if (around) {
    const isAlone = !isBefore(around.end, end);
    return { start: around.start, authors: isAlone ? [authorOf(around.record)] : reviewers };
  }
  const { text } = document.paragraph(start.paragraph)!;
  const isInParagraph = end.paragraph === start.paragraph && end.offset <= text.length;
  const settings = settingsAt(document, start.paragraph).filter(record => isBy(record, reviewers));
  const [setting] = [...settings, ...tableChangesAt(document, start.paragraph, reviewers)];
  return { start, authors: isInParagraph && setting ? [authorOf(setting)] : reviewers };
}

/** As `nextChange`, but from the end of the open story it goes on in the next one that has changes. */
export function nextChangeAnywhere(
  document: WordEditingDocument,
  selection: WordSelection,
  by: 1 | -1,
  reviewers?: Reviewers,
): ChangePlace | undefined {
  const { model, story } = document;
  const own = nextChange(document, selection, by, reviewers);
  const isAhead = own && (by > 0 ? isBehind(own, selection) : isBehind(selection, own));
  if (isAhead) return { story, selection: own };
  const stories = storiesOf(model);
  const here = stories.findIndex(each => sameStory(each, story));
  const others = [...stories.slice(here + 1), ...stories.slice(0, here)];
  for (const other of by > 0 ? others : others.toReversed()) {
    if (!hasTrackedMarkup(storedTree(model.package, other.part))) continue;
    const opened = new WordEditingDocument(model, other);
    // The end of the last paragraph may be a change, too.
    const from = by > 0 ? caretAt(0, 0) : caretAt(opened.paragraphCount - 1, Number.POSITIVE_INFINITY);
    const found = nextChange(opened, from, by, reviewers);
    if (found) return { story: other, selection: found };
  }
  return own && { story, selection: own };
}

const isBehind = (change: WordSelection, { anchor, focus }: WordSelection) =>
  !isBefore(change.anchor, focus) &&
  !(samePosition(change.anchor, anchor) && samePosition(change.focus, focus));

/** The next change behind a place, or the one before it, as a selection; from the end it goes on at the beginning. */
export function nextChange(
  document: WordEditingDocument,
  { anchor, focus }: WordSelection,
  by: 1 | -1,
  reviewers?: Reviewers,
): WordSelection | undefined {
  const { paragraphs } = document;
  const { length } = paragraphs;
  for (let step = 0; step <= length; step++) {
    const paragraph = (focus.paragraph + by * step + length * 2) % length;
    const found = ownChangesOf(document, paragraph, reviewers).map(({ selection }) => selection);
    const ordered = by > 0 ? found : found.toReversed();
    const hasTurned = by > 0 ? focus.paragraph + step >= length : step > focus.paragraph;
    // The last paragraph's end is selected as a caret, which isn't the next change behind itself.
    const isHere = (change: WordSelection) =>
      samePosition(change.anchor, anchor) && samePosition(change.focus, focus);
    const isFurther = (change: WordSelection) =>
      hasTurned ||
      (by > 0 ? !isBefore(change.anchor, focus) && !isHere(change) : isBefore(change.focus, focus));
    const next = ordered.find(isFurther);
    if (next) return next;
    // Behind a caret in the text, what happened to the table around it comes next.
    const isNext = step > 0 || (by > 0 && isCaret({ anchor, focus }) && paragraphs[paragraph]!.text !== '');
    const isTable = isNext && tableChangesFrom(document, paragraph, reviewers).length > 0;
    if (isTable) return wholeParagraph(document, paragraph);
  }
  return undefined;
}
