// New lists in the numbering part: bullets, numbers, and outlines of nine levels each.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { type ListLook, listLooks } from './list-looks.ts';

export type ListKind = 'bullet' | 'number' | 'outline';

const lookOf = (kind: ListKind): ListLook => listLooks.find(({ id }) => id === kind)!;

/** Each level stands half an inch further in. */
function levelXml({ levels, isOutline }: ListLook, index: number, start: number): string {
  const { format, text, font } = levels[index % levels.length]!;
  const left = isOutline ? 360 + index * 432 : 720 * (index + 1);
  const hanging = isOutline ? 360 + index * 72 : 360;
  const face = font ? `<w:rPr><w:rFonts w:ascii="${font}" w:hAnsi="${font}" w:hint="default"/></w:rPr>` : '';
  return `<w:lvl w:ilvl="${index}"><w:start w:val="${index === 0 ? start : 1}"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${escapeXml(text)}"/><w:lvlJc w:val="left"/><w:pPr><w:ind w:left="${left}" w:hanging="${hanging}"/></w:pPr>${face}</w:lvl>`;
}

/** Adds a list that counts from `start`, and gives its id. */
export function newList(edit: WordEdit, kind: ListKind, look = lookOf(kind), start = 1): string {
  const root = writeMainPart(edit, 'numbering');
  const abstractId = freeId(root, 'abstractNum', 'abstractNumId', 0);
  const type = kind === 'outline' ? 'multilevel' : 'hybridMultilevel';
  const levels = Array.from({ length: 9 }, (_, index) => levelXml(look, index, start)).join('');
  for (const { font } of look.levels) if (font) listFont(edit, font);
  const nsid = edit.newParaId();
  const xml = `<w:abstractNum w:abstractNumId="${abstractId}"><w:nsid w:val="${nsid}"/><w:multiLevelType w:val="${type}"/>${levels}</w:abstractNum>`;
  const definition = first(parseLossless(withPrefix(xml, prefixOfRoot(root))))!;
  insertBefore(root, definition, ['num', 'numIdMacAtCleanup']);
  return addNum(root, String(abstractId));
}

/** Another list with the looks of one, that counts from `start` at a level. */
export function restartedList(edit: WordEdit, numId: string, level: number, start = 1): string | undefined {
  const root = writeMainPart(edit, 'numbering');
  const num = elements(root, 'num').find(each => attribute(each, 'numId') === numId);
  const abstractId = attribute(first(num, 'abstractNumId'), 'val');
  if (abstractId === undefined) return undefined;
  const prefix = prefixOfRoot(root);
  const name = (local: string) => `${prefix}:${local}`;
  const kept = elements(num!, 'lvlOverride').map(cloneTree);
  const own = kept.find(each => attribute(each, 'ilvl') === String(level));
  const override = create(name('lvlOverride'), { [name('ilvl')]: level }, [
    create(name('startOverride'), { [name('val')]: start }),
    ...(own ? elements(own, 'lvl') : []),
  ]);
  return addNum(root, abstractId, [...kept.filter(each => each !== own), override]);
}

function addNum(root: LosslessNode, abstractId: string, overrides: readonly LosslessNode[] = []): string {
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
  return Math.max(least - 1, ...ids) + 1;
}

function insertBefore(root: LosslessNode, node: LosslessNode, names: readonly string[]): void {
  const { children } = opened(root);
  const at = children.findIndex(
    each => typeof each !== 'string' && names.some(name => hasLocalName(each, name)),
  );
  children.splice(at < 0 ? children.length : at, 0, node);
}
