// All tracked changes of a document, one by one.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import { tableChangesFrom } from '#docx/edit/review/resolving/table-changes.ts';
import { isToldEarlier } from '#docx/edit/review/resolving/whole-parts.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { noteText, objectName } from '#docx/views/object-names.ts';
import {
  authorOf,
  changeOf,
  endsForNext,
  firstOfEach,
  isAlike,
  isBesideText,
  isBy,
  isEquation,
  isLastOfHolder,
  isOneLook,
  looksOf,
  type Reviewers,
  recordsOf,
  settingsAt,
  withNeighbors,
} from './changed-items.ts';
import { deletionGoesOn } from './long-deletions.ts';
import { hasTrackedMarkup, isRecord } from './tracked-markup.ts';

/** Whether any story has a tracked change. */
export const hasChanges = ({ package: pkg, part }: WordDocumentModel): boolean =>
  storyParts(pkg, part).some(each => hasTrackedMarkup(storedTree(pkg, each)));

export type ChangeKind =
  'insertion' | 'deletion' | 'moveFrom' | 'moveTo' | 'look' | 'paragraph' | 'section' | 'table';

export interface ListedChange {
  readonly story: StoryName;
  /** What Accept and Reject take for it. */
  readonly selection: WordSelection;
  readonly kind: ChangeKind;
  readonly author: string;
  readonly date?: string;
  /** The text that came, went or looks different; empty where only a paragraph's end did. */
  readonly text: string;
  /** An equation is one character of the text: which of the records in it are meant. */
  readonly inside?: readonly number[];
  /** What a floating object says or is called, or the code of a field that shows nothing. */
  readonly object?: string;
  /** It goes on in the paragraphs below. */
  readonly goesOn?: true;
}

/** The text of a box, how a picture or shape is called, or the code of a field. */
const nameOf = (object: LosslessNode): string =>
  paragraphTexts(object) || (attribute(walk(object, 'docPr')[0], 'name') ?? codeOf(object));

const codeOf = (field: LosslessNode): string =>
  ['instrText', 'delInstrText']
    .flatMap(name => walk(field, name))
    .map(textContent)
    .join('')
    .trim();

const paragraphTexts = (object: LosslessNode): string =>
  walk(walk(object, 'txbxContent')[0] ?? object, 'p')
    .map(each => walk(each, 't').map(textContent).join(''))
    .join(' ')
    .trim();

/** In the order in which `nextChangeAnywhere` meets them from the beginning of the body. */
export const listedChanges = (open: WordEditingDocument, reviewers?: Reviewers): readonly ListedChange[] =>
  storiesOf(open.model).flatMap(story => {
    if (!hasTrackedMarkup(storedTree(open.package, story.part))) return [];
    const document = sameStory(story, open.story) ? open : new WordEditingDocument(open.model, story);
    return changesIn(document, reviewers);
  });

function changesIn(document: WordEditingDocument, reviewers: Reviewers): readonly ListedChange[] {
  const { paragraphs, story } = document;
  return paragraphs.flatMap((_, paragraph) => {
    const found = [...ownChangesOf(document, paragraph, reviewers)];
    for (const record of tableChangesFrom(document, paragraph, reviewers))
      found.push({ selection: wholeParagraph(document, paragraph), record, isTable: true });
    return found.map(change => ({ story, ...told(document, change) }));
  });
}

function told(
  document: WordEditingDocument,
  { selection, record, isTable, inside, object }: FoundChange,
): Omit<ListedChange, 'story'> {
  const { anchor, focus } = selection;
  const { text } = document.paragraphs[anchor.paragraph]!;
  const said = isTable || inside || object ? undefined : objectAt(document, selection);
  const goesOn = focus.paragraph > anchor.paragraph && deletionGoesOn(document, anchor.paragraph);
  const date = attribute(record, 'date');
  return {
    selection,
    kind: isTable ? 'table' : kindOf(record),
    author: attribute(record, 'author') ?? '',
    ...(date && { date }),
    text: inside
      ? inside.text
      : text.slice(anchor.offset, anchor.paragraph === focus.paragraph ? focus.offset : undefined),
    ...(inside && { inside: inside.places }),
    ...(object && { object: nameOf(object) }),
    ...(said && { object: said }),
    ...(hasLocalName(record, 'del') && goesOn && { goesOn }),
  };
}

/** What a change says that is about a single object, a tab or a note. */
function objectAt(document: WordEditingDocument, { anchor, focus }: WordSelection): string | undefined {
  if (anchor.paragraph !== focus.paragraph || focus.offset !== anchor.offset + 1) return undefined;
  const run = paragraphModel(document, anchor.paragraph)?.runs.find(
    ({ source, numberingMarker }) => !numberingMarker && source.offset === anchor.offset,
  );
  const note = run?.noteReference && noteText(run.source.address, document.model.notes);
  return note || (run && objectName(run));
}

const KINDS: Readonly<Record<string, ChangeKind>> = {
  ins: 'insertion',
  del: 'deletion',
  moveFrom: 'moveFrom',
  moveTo: 'moveTo',
  pPrChange: 'paragraph',
  sectPrChange: 'section',
};

const kindOf = (record: LosslessNode): ChangeKind => KINDS[localName(record)] ?? 'look';

export const wholeParagraph = (document: WordEditingDocument, paragraph: number): WordSelection => ({
  anchor: { paragraph, offset: 0 },
  focus: { paragraph, offset: document.paragraph(paragraph)!.text.length },
});

export interface FoundChange {
  readonly selection: WordSelection;
  readonly record: LosslessNode;
  readonly isTable?: true;
  /** What came or went is no text, but this. */
  readonly object?: LosslessNode;
  readonly inside?: { readonly places: readonly number[]; readonly text: string };
}

/** Each insertion and deletion in an equation; those of one kind and person are one where no other text is between them. */
function changesInside(
  equation: LosslessNode,
  reviewers: Reviewers,
): readonly Omit<FoundChange, 'selection'>[] {
  const groups: { record: LosslessNode; places: number[]; text: string }[] = [];
  let place = 0;
  let isParted = true;
  const visit = (node: LosslessNode, isChanged: boolean) => {
    const isOwn = isRecord(node) && isBy(node, reviewers);
    if (isOwn) {
      const text = walk(node, 't').map(textContent).join('');
      const last = groups.at(-1);
      if (last && !isParted && isAlike(last.record, node)) {
        last.places.push(place);
        last.text += text;
      } else groups.push({ record: node, places: [place], text });
      isParted = false;
    } else if (hasLocalName(node, 't') && !isChanged) isParted = true;
    if (isRecord(node)) place++;
    for (const each of elements(node)) visit(each, isChanged || isOwn);
  };
  visit(equation, false);
  return groups.map(({ record, places, text }) => ({ record, inside: { places, text } }));
}

/** Floating objects and hidden fields that came or went by themselves, without the text beside them. */
function objectChanges(
  node: LosslessNode,
  paragraph: number,
  inText: readonly FoundChange[],
  reviewers: Reviewers,
): readonly FoundChange[] {
  return positioned(flattenInline(node))
    .filter(isBesideText)
    .flatMap(item => {
      const record = changeOf(item);
      if (!record || !isBy(record, reviewers) || inText.some(each => each.record === record)) return [];
      const place = { paragraph, offset: item.start };
      return [{ selection: { anchor: place, focus: place }, record, object: item.node }];
    });
}

/** Looks that one edit gave to several runs in a row are one change. */
function withJoinedLooks(changes: readonly FoundChange[]): FoundChange[] {
  const joined: FoundChange[] = [];
  for (const change of changes) {
    const { anchor, focus } = change.selection;
    const before = joined.findIndex(
      ({ record, selection }) => selection.focus.offset === anchor.offset && isOneLook(record, change.record),
    );
    if (before < 0) joined.push(change);
    else
      joined[before] = { ...joined[before]!, selection: { anchor: joined[before]!.selection.anchor, focus } };
  }
  return joined;
}

/** As `changesOf`, without what an earlier paragraph or cell tells of already. */
export const ownChangesOf = (
  document: WordEditingDocument,
  paragraph: number,
  reviewers: Reviewers,
): readonly FoundChange[] =>
  changesOf(document, paragraph, reviewers).filter(
    ({ record, selection }) =>
      !isToldEarlier(document.pathOf(paragraph), record) &&
      !(
        hasLocalName(record, 'del') &&
        selection.anchor.offset === 0 &&
        deletionGoesOn(document, paragraph - 1)
      ),
  );

/** The changes of a paragraph's text, its end and how it is set. */
export function changesOf(
  document: WordEditingDocument,
  paragraph: number,
  reviewers: Reviewers,
): readonly FoundChange[] {
  const { node, text } = document.paragraph(paragraph)!;
  const settings = firstOfEach(settingsAt(document, paragraph).filter(record => isBy(record, reviewers)));
  if (settings.length === 0 && !hasTrackedMarkup(node)) return [];
  const items = positioned(flattenInline(node)).filter(item => !item.marker);
  const found: FoundChange[] = [];
  for (let at = 0; at < items.length; ) {
    const item = items[at]!;
    const change = changeOf(item);
    const group = change ? withNeighbors(item, items) : [item];
    const records = recordsOf(item).filter(each => isBy(each, reviewers));
    const record = records.find(each => each === change) ?? records[0];
    const selectionOf = (start: number, end: number) => ({
      anchor: { paragraph, offset: start },
      focus: { paragraph, offset: end },
    });
    const selection = selectionOf(group[0]!.start, group.at(-1)!.end);
    if (!change && isEquation(item.node)) {
      for (const inside of changesInside(item.node, reviewers)) found.push({ selection, ...inside });
      at += group.length;
      continue;
    }
    if (record) found.push({ selection, record });
    // What one person wrote, another one may have given a look.
    for (const { node, start, end } of record ? group : []) {
      const others = looksOf(node).filter(
        look => isBy(look, reviewers) && authorOf(look) !== authorOf(record!),
      );
      for (const look of firstOfEach(others))
        found.push({ selection: selectionOf(start, end), record: look });
    }
    at += group.length;
  }
  const objects = objectChanges(node, paragraph, found, reviewers);
  const placeOf = ({ selection }: FoundChange) => selection.anchor.offset;
  const changes = withJoinedLooks([...objects, ...found].sort((one, other) => placeOf(one) - placeOf(other)));
  const anchor = { paragraph, offset: text.length };
  const focus = isLastOfHolder(document, paragraph) ? anchor : { paragraph: paragraph + 1, offset: 0 };
  const mark = first(first(node, 'pPr'), 'rPr');
  // The end that came with the text below is part of that change.
  const isOfNext = mark !== undefined && endsForNext(document, paragraph);
  const isOwn = (record: LosslessNode) => !(isOfNext && hasLocalName(record, 'ins'));
  const end = mark && elements(mark).find(each => isRecord(each) && isBy(each, reviewers) && isOwn(each));
  const last = changes.findLast(({ record }) => !hasLocalName(record, 'rPrChange')) ?? changes.at(-1);
  // What came or went up to the paragraph's end did so with it.
  if (end && last && last.selection.focus.offset === text.length && isAlike(end, last.record))
    changes.splice(changes.indexOf(last), 1, {
      ...last,
      selection: { anchor: last.selection.anchor, focus },
    });
  else if (end) changes.push({ selection: { anchor, focus }, record: end });
  for (const record of settings) changes.push({ selection: { anchor, focus }, record });
  return changes;
}
