// Writes and removes the marks by which text and comments know each other, in whatever story they stand.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, remove, renamed } from '#core/lossless/edit.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { type OrderedSelection, samePosition, type WordPosition } from '#docx/edit/document/positions.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { mergeRuns } from '#docx/edit/text/join-runs.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { commentMark } from './comment-anchors.ts';

/**
 * Both the search for holders and the listing of ids go by these local names, whatever prefix a
 * file uses.
 */
const names = ['commentRangeStart', 'commentRangeEnd', 'commentReference'];

/** Marks a stretch of the open story's text; a place without any text gets the reference alone. */
export function placeMarks(
  edit: WordEdit,
  { start, end }: OrderedSelection,
  id: string,
  style: string,
): void {
  const { prefix } = edit;
  const mark = (name: string) => create(`${prefix}:${name}`, { [`${prefix}:id`]: id });
  const look = create(`${prefix}:rPr`, {}, [create(`${prefix}:rStyle`, { [`${prefix}:val`]: style })]);
  const reference = create(`${prefix}:r`, {}, [look, mark('commentReference')]);
  if (samePosition(start, end)) {
    insertMarks(edit, end, [reference]);
    return;
  }
  // The end goes in first: start stands before it, so nothing inserted there can move the place
  // that start names.
  insertMarks(edit, end, [mark('commentRangeEnd'), reference]);
  insertMarks(edit, start, [mark('commentRangeStart')]);
}

/** Behind other marks that stand there, and before the text. */
function insertMarks(
  edit: WordEdit,
  { paragraph, offset }: WordPosition,
  marks: readonly LosslessNode[],
): void {
  const node = edit.paragraph(paragraph);
  const items = positioned(splitItems(flattenInline(node), [offset], edit.prefix, edit.nextId));
  // Finds the first item that has to stay behind the new marks. With "ab" split at offset 1 and an
  // older mark there, the items start at 0, 1 and 1: the mark has no text and is passed over, so
  // the new ones land between it and "b". When nothing is found, they go to the end.
  const behind = items.findIndex(({ start, text }) => start > offset || (start === offset && text !== ''));
  const at = behind < 0 ? items.length : behind;
  const wrappers = sharedWrappers(items[at - 1], items[at]);
  const added = marks.map(mark => ({ node: mark, wrappers, text: '', marker: true }));
  rebuildInline(node, [...items.slice(0, at), ...added, ...items.slice(at)], edit.nextId);
}

/** What stands within a link, a control or a tracked change leaves it whole. */
function sharedWrappers(before: PlacedItem | undefined, behind: PlacedItem | undefined) {
  // At either end of the paragraph a neighbour is missing. It counts as one without wrappers, so
  // marks there stand directly in the paragraph.
  const [one, other] = [before?.wrappers ?? [], behind?.wrappers ?? []];
  // Wrappers are compared as nodes: two links side by side give lists of equal length that differ,
  // and the mark goes between them.
  return one.length === other.length && one.every((each, at) => each === other[at]) ? one : [];
}

interface MarkHolder {
  readonly element: LosslessNode;
  /**
   * A function, so that in the open story the parent is opened for writing only when it is needed.
   * Undefined when the element is the root.
   */
  readonly parent: () => LosslessNode | undefined;
}

/** The elements in which marks of these comments stand, to be written. */
function markHolders(edit: WordEdit, ids: ReadonlySet<string>): readonly MarkHolder[] {
  const { document, parts } = edit;
  const { model, story, tree } = document;
  return storyParts(document.package, model.part).flatMap((part): readonly MarkHolder[] => {
    if (part === story.part)
      return pathsToMarks(first(tree)!, ids).map(path => ({
        element: edit.open(path),
        parent: () => (path.length > 1 ? edit.open(path.slice(0, -1)) : undefined),
      }));
    // Looking in the tree for reading first keeps parts without such marks from being opened for
    // writing.
    if (pathsToMarks(first(parts.read(part))!, ids).length === 0) return [];
    // The search is repeated here so that element and parent are nodes of the tree to be written.
    return pathsToMarks(first(parts.write(part))!, ids).map(path => ({
      element: path.at(-1)!,
      parent: () => path.at(-2),
    }));
  });
}

const holdsMarks = (node: LosslessNode, ids: ReadonlySet<string>) =>
  names.some(name => walkShared(node, name).some(mark => ids.has(attribute(mark, 'id') ?? '')));

const isMarkOf = (ids: ReadonlySet<string>) => (node: LosslessNode | string) =>
  typeof node !== 'string' && ids.has(commentMark(node)?.id ?? '');

/**
 * Gives the way from the root to each element that has such a mark as a direct child, outer ones
 * before inner. An end mark between two paragraphs yields a path that stops at the body, a start
 * mark in the text one that stops at its paragraph.
 */
function pathsToMarks(node: LosslessNode, ids: ReadonlySet<string>, above: TreePath = []): TreePath[] {
  if (!holdsMarks(node, ids)) return [];
  const path = [...above, node];
  const deeper = elements(node).flatMap(each => pathsToMarks(each, ids, path));
  return node.children.some(isMarkOf(ids)) ? [path, ...deeper] : deeper;
}

/** The text that these comments were about stays as it is. */
export function removeMarks(edit: WordEdit, ids: ReadonlySet<string>): void {
  const isMark = isMarkOf(ids);
  for (const { element, parent } of markHolders(edit, ids)) {
    element.children = element.children.flatMap((each): readonly (LosslessNode | string)[] =>
      typeof each !== 'string' && isMark(each) ? withoutReference(each) : [each],
    );
    // A change that had inserted nothing but the mark is none any more.
    const isEmptied = /(?:^|:)(?:ins|del)$/.test(element.name) && elements(element).length === 0;
    const around = isEmptied ? parent() : undefined;
    if (around) remove(around, element);
    // Where the emptied change is gone, its former neighbours now touch in the parent, so runs are
    // joined there instead.
    mergeRuns(around ?? element);
  }
}

/** Some programs write the reference into a run with text. */
function withoutReference(mark: LosslessNode): readonly LosslessNode[] {
  if (!hasLocalName(mark, 'r')) return [];
  const kept = mark.children.filter(
    each => typeof each === 'string' || !hasLocalName(each, 'commentReference'),
  );
  // Formatting alone is no reason to keep a run: one with rPr and the reference goes, one with
  // rPr, text and the reference loses just the reference.
  const holdsMore = kept.some(each => typeof each !== 'string' && !hasLocalName(each, 'rPr'));
  return holdsMore ? [{ ...mark, children: kept }] : [];
}

/** Marks for a comment the text that another one is about, behind its marks. */
export function followMarks(edit: WordEdit, other: string, id: string): void {
  const ids = new Set([other]);
  const holders = markHolders(edit, ids);
  const isMark = isMarkOf(ids);
  // Asked of all holders before anything is added, because the start may stand in another
  // paragraph than the reference.
  const starts = holders.some(({ element }) => elements(element, 'commentRangeStart').some(isMark));
  for (const { element } of holders) {
    element.children = element.children.flatMap((each): readonly (LosslessNode | string)[] => {
      // An old end mark gets no companion here: the new end is written behind the old reference,
      // together with the new one.
      if (typeof each === 'string' || !isMark(each) || hasLocalName(each, 'commentRangeEnd')) return [each];
      if (hasLocalName(each, 'commentRangeStart')) return [each, marked(cloneTree(each), id)];
      const reference = first(each, 'commentReference')!;
      const look = first(each, 'rPr');
      // Leaves out any text in the run, which would otherwise stand in the document twice.
      const run = { ...each, children: [...(look ? [look] : []), reference] };
      const end = renamed({ ...reference, children: [] }, 'commentRangeEnd');
      return [each, ...(starts ? [marked(end, id)] : []), marked(cloneTree(run), id)];
    });
  }
}

/**
 * Changes the given node in place and returns it, so callers pass a copy. The id sits on the mark
 * itself or, in a run, on the reference within.
 */
function marked(mark: LosslessNode, id: string): LosslessNode {
  const named = first(mark, 'commentReference') ?? mark;
  setAttribute(named, attributeName(named, 'id')!, id);
  return mark;
}

/** The ids that any mark has, also of comments that aren't stored. */
export function markedIds(edit: WordEdit): readonly string[] {
  const { document, parts } = edit;
  return storyParts(document.package, document.model.part).flatMap(part => {
    const tree = part === document.story.part ? document.tree : parts.read(part);
    // An id comes up once for each of its marks, so the list holds repeats; a mark without an id
    // gives an empty string.
    return names.flatMap(name => walkShared(tree, name).map(mark => attribute(mark, 'id') ?? ''));
  });
}
