// New lists in the numbering part: bullets, numbers, and outlines of nine levels each.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import { definitionOf, readLevel } from './list-definition.ts';
import { type ListLook, listLooks } from './list-looks.ts';

/**
 * Builds and changes both halves of a list in the numbering part: an abstractNum that holds nine
 * levels, and a num that points to it by id and that paragraphs name. A new list gets both, a
 * restarted one just another num on the same abstractNum. Rewriting replaces lvl elements, after
 * splitting off a private abstractNum where several nums share one. Levels travel as plain look
 * objects, become XML text and are parsed under the root's own prefix. Free ids are counted from
 * what the root holds, so a new element must be inserted before another id of its kind is taken.
 */
export type ListKind = 'bullet' | 'number' | 'outline';

const lookOf = (kind: ListKind): ListLook => listLooks.find(({ id }) => id === kind)!;

/** Each level stands half an inch further in, unless it says where. */
function levelXml({ levels, isOutline }: ListLook, index: number, start: number): string {
  // A look with fewer than nine levels repeats: with three, index 4 takes entry 1, while its
  // default indent still follows index 4.
  const level = levels[index % levels.length]!;
  const { format, text, font, align = 'left', behind, style, picture } = level;
  // The result is in twips, twentieths of a point, so a given 36 becomes 720. Without one, index 2
  // stands at 2160, or at 1224 in an outline.
  const left =
    level.left === undefined ? (isOutline ? 360 + index * 432 : 720 * (index + 1)) : level.left * 20;
  const hanging = level.hanging === undefined ? (isOutline ? 360 + index * 72 : 360) : level.hanging * 20;
  const val = (name: string, value: string | number | undefined) =>
    value === undefined ? '' : `<w:${name} w:val="${escapeXml(String(value))}"/>`;
  const face = font
    ? `<w:rPr><w:rFonts w:ascii="${escapeXml(font)}" w:hAnsi="${escapeXml(font)}" w:hint="default"/></w:rPr>`
    : '';
  // The caller's start reaches the top level alone, and yields to a start that the level names
  // itself. Deeper levels otherwise begin at 1.
  const first = val('start', level.start ?? (index === 0 ? start : 1)) + val('numFmt', format);
  const linked = val('pStyle', style || undefined) + val('suff', behind) + val('lvlText', text);
  // The schema fixes the order of these children, from start to rPr. A negative hanging indent
  // means a first line further in: -18 becomes -360 and is written as firstLine 360.
  return `<w:lvl w:ilvl="${index}">${first}${linked}${val('lvlPicBulletId', picture)}${val('lvlJc', align)}<w:pPr><w:ind w:left="${Math.round(left)}" w:${hanging < 0 ? 'firstLine' : 'hanging'}="${Math.round(Math.abs(hanging))}"/></w:pPr>${face}</w:lvl>`;
}

/** The nine levels as the part with that root stores them. */
function storedLevels(
  edit: WordEdit,
  root: LosslessNode,
  look: ListLook,
  start: number,
): readonly LosslessNode[] {
  for (const { font } of look.levels) if (font) listFont(edit, font);
  const levels = Array.from({ length: 9 }, (_, index) => levelXml(look, index, start)).join('');
  // The levels element is a mere wrapper that lets nine siblings parse as one tree; its children
  // alone are handed on.
  return elements(parseElement(withPrefix(`<w:levels>${levels}</w:levels>`, prefixOfRoot(root))));
}

/** Adds a list that counts from `start`, and gives its id. */
export function newList(edit: WordEdit, kind: ListKind, look = lookOf(kind), start = 1): string {
  const root = writeMainPart(edit, 'numbering');
  const abstractId = freeId(root, 'abstractNum', 'abstractNumId', 0);
  const type = kind === 'outline' ? 'multilevel' : 'hybridMultilevel';
  const prefix = prefixOfRoot(root);
  const name = (local: string) => `${prefix}:${local}`;
  const says = (local: string, val: string) => create(name(local), { [name('val')]: val });
  const definition = create(name('abstractNum'), { [name('abstractNumId')]: abstractId }, [
    says('nsid', edit.newParaId()),
    says('multiLevelType', type),
    ...storedLevels(edit, root, look, start),
  ]);
  // The schema wants each abstractNum ahead of the num elements, so appending at the end would put
  // it out of order.
  insertBefore(root, definition, ['num', 'numIdMacAtCleanup']);
  return addNum(root, String(abstractId));
}

/** Gives a list's levels another look, for all that count with it; `false` where the document doesn't define it. */
export function rewriteList(edit: WordEdit, numId: string, look: ListLook, start = 1): boolean {
  const root = writeMainPart(edit, 'numbering');
  const definition = ownDefinition(edit, root, numId);
  if (!definition) return false;
  const kept = elements(definition).filter(each => !hasLocalName(each, 'lvl'));
  const before = elements(definition, 'lvl').map(readLevel);
  // Headings and their like stay on the levels that they stand on.
  const levels = Array.from({ length: 9 }, (_, index) => {
    const style = before[index]?.style;
    // The old style comes first in the spread, so a look that names a style replaces it. An empty
    // style in the look replaces it too, and levelXml then writes no pStyle.
    return { ...(style && { style }), ...look.levels[index % look.levels.length]! };
  });
  definition.children = [...kept, ...storedLevels(edit, root, { ...look, levels }, start)];
  return true;
}

/** The same for one level, counted from 0; the others stay as they are. */
export function rewriteLevel(
  edit: WordEdit,
  numId: string,
  level: number,
  look: ListLevel,
  start = 1,
): boolean {
  const root = writeMainPart(edit, 'numbering');
  const definition = ownDefinition(edit, root, numId);
  const old =
    definition && elements(definition, 'lvl').find(each => attribute(each, 'ilvl') === String(level));
  if (!definition || !old) return false;
  const { left, hanging, style } = readLevel(old);
  // Later entries win: the old indents, style and the given start fill in just what the new look
  // doesn't say.
  const own = { left, hanging, start, ...(style && { style }), ...asLevel(look, level) };
  const levels = Array.from({ length: 9 }, () => own);
  // Nine copies are passed so that the wanted index finds this look and gets the right ilvl; the
  // other eight results are dropped.
  const written = storedLevels(edit, root, { id: '', label: '', sample: '', levels }, start)[level]!;
  definition.children[definition.children.indexOf(old)] = written;
  return true;
}

/** The look of a level with that level's own number. */
export const asLevel = (look: ListLevel, level: number): ListLevel => ({
  ...look,
  text: look.text.replace(/%\d/, `%${level + 1}`),
});

/** What defines this list alone: of a definition that other lists have too, it gets a copy. */
function ownDefinition(edit: WordEdit, root: LosslessNode, numId: string): LosslessNode | undefined {
  const definition = definitionOf(edit.document, root, numId);
  const lists = elements(root, 'num');
  const idOf = (list: LosslessNode | undefined) => attribute(first(list, 'abstractNumId'), 'val');
  const own = lists.find(each => attribute(each, 'numId') === numId);
  const stored = attribute(definition, 'abstractNumId');
  // Besides a second num with the same reference, a definition counts as shared when this num's
  // own reference names a different id than the definition found for it. Changing it in place
  // would then alter more than this list.
  const isShared = idOf(own) !== stored || lists.some(each => each !== own && idOf(each) === stored);
  if (!definition || !own || !isShared) return definition;
  const copy = cloneTree(definition);
  const id = String(freeId(root, 'abstractNum', 'abstractNumId', 0));
  const prefix = prefixOfRoot(root);
  setAttribute(copy, `${prefix}:abstractNumId`, id);
  copy.children = elements(copy).filter(each => !hasLocalName(each, 'styleLink'));
  setProperty(copy, `${prefix}:nsid`, { [`${prefix}:val`]: edit.newParaId() });
  insertBefore(root, copy, ['num', 'numIdMacAtCleanup']);
  // The num keeps its numId and just points to the copy, so paragraphs in the list need no change.
  setAttribute(first(own, 'abstractNumId')!, `${prefix}:val`, id);
  return copy;
}

/** Another list with the looks of one, that counts from `start` at a level. */
export function restartedList(edit: WordEdit, numId: string, level: number, start = 1): string | undefined {
  const root = writeMainPart(edit, 'numbering');
  const num = elements(root, 'num').find(each => attribute(each, 'numId') === numId);
  const abstractId = attribute(first(num, 'abstractNumId'), 'val');
  if (abstractId === undefined) return undefined;
  const prefix = prefixOfRoot(root);
  const name = (local: string) => `${prefix}:${local}`;
  // Clones, because the source list keeps its own overrides and a node can't stand under both.
  const kept = elements(num!, 'lvlOverride').map(cloneTree);
  const own = kept.find(each => attribute(each, 'ilvl') === String(level));
  // An override already there for this level gives up its old start but keeps its lvl, so a
  // changed look survives the restart.
  const override = create(name('lvlOverride'), { [name('ilvl')]: level }, [
    create(name('startOverride'), { [name('val')]: start }),
    ...(own ? elements(own, 'lvl') : []),
  ]);
  return addNum(root, abstractId, [...kept.filter(each => each !== own), override]);
}

function addNum(root: LosslessNode, abstractId: string, overrides: readonly LosslessNode[] = []): string {
  // Numbering begins at 1 because a paragraph with numId 0 counts as outside lists.
  const id = freeId(root, 'num', 'numId', 1);
  const prefix = prefixOfRoot(root);
  const name = (local: string) => `${prefix}:${local}`;
  const reference = create(name('abstractNumId'), { [name('val')]: abstractId });
  const num = create(name('num'), { [name('numId')]: id }, [reference, ...overrides]);
  insertBefore(root, num, ['numIdMacAtCleanup']);
  return String(id);
}

function freeId(root: LosslessNode, element: string, name: string, least: number): number {
  const ids = elements(root, element).map(each => Number(attribute(each, name)) || 0);
  // One past the highest id, leaving gaps unfilled: 1, 2 and 5 give 6. With no elements the result
  // is `least` itself. Missing or unreadable ids count as 0.
  return Math.max(least - 1, ...ids) + 1;
}

function insertBefore(root: LosslessNode, node: LosslessNode, names: readonly string[]): void {
  const { children } = opened(root);
  const at = children.findIndex(
    each => typeof each !== 'string' && names.some(name => hasLocalName(each, name)),
  );
  // With none of the named elements present, the node goes to the end.
  children.splice(at < 0 ? children.length : at, 0, node);
}
