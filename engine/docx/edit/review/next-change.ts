// The way from one tracked change to the next.
import { elements, first } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt, isBefore, samePosition, type WordSelection } from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { changeOf, isBy, type Reviewers, recordsOf, settingsAt, withNeighbors } from './changed-items.ts';
import { beginsTableChange } from './table-changes.ts';
import { hasTrackedMarkup, isRecord } from './tracked-markup.ts';

/** Whether any story has a tracked change. */
export const hasChanges = ({ package: pkg, part }: WordDocumentModel): boolean =>
  storyParts(pkg, part).some(each => hasTrackedMarkup(storedTree(pkg, each)));

export interface ChangePlace {
  readonly story: StoryName;
  readonly selection: WordSelection;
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
    const found = changesOf(document, paragraph, reviewers);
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
    if (step > 0 && beginsTableChange(document, paragraph, record => isBy(record, reviewers)))
      return {
        anchor: { paragraph, offset: 0 },
        focus: { paragraph, offset: paragraphs[paragraph]!.text.length },
      };
  }
  return undefined;
}

function changesOf(document: WordEditingDocument, paragraph: number, reviewers: Reviewers): WordSelection[] {
  const { node, text } = document.paragraph(paragraph)!;
  const isSet = settingsAt(document, paragraph).some(record => isBy(record, reviewers));
  if (!isSet && !hasTrackedMarkup(node)) return [];
  const items = positioned(flattenInline(node)).filter(item => !item.marker);
  const changes: WordSelection[] = [];
  for (let at = 0; at < items.length; ) {
    const item = items[at]!;
    const change = changeOf(item);
    const group = change ? withNeighbors(item, items) : [item];
    if (recordsOf(item).some(record => isBy(record, reviewers)))
      changes.push({
        anchor: { paragraph, offset: group[0]!.start },
        focus: { paragraph, offset: group.at(-1)!.end },
      });
    at += group.length;
  }
  // The paragraph's end may be all that came or went; how it is set is a change of its own.
  const mark = first(first(node, 'pPr'), 'rPr');
  const isMark = mark && elements(mark).some(each => isRecord(each) && isBy(each, reviewers));
  if ((isMark && changes.length === 0) || isSet) {
    const end = { paragraph, offset: text.length };
    const isLast = paragraph + 1 === document.paragraphCount;
    changes.push({ anchor: end, focus: isLast ? end : { paragraph: paragraph + 1, offset: 0 } });
  }
  return changes;
}
