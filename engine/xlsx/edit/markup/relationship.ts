// A link from one part to another, numbered where other programs look for it.
import { relationshipsPart } from '#core/package/relationships.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { PartList } from '#xlsx/package/part-list.ts';
import { elementChildren, type RawElement } from '#xlsx/raw-xml/element.ts';
import { editParts } from './edit-markup.ts';

/**
 * Links a part to another one, unless such a link is there. A workbook's connections stand before its styles and
 * texts, whose ids make room. Call it within a step.
 */
export function relationship(editor: WorkbookEditor, part: string, type: string, target: string): void {
  editParts(editor, parts => {
    if (parts.related(part, type)?.toLowerCase() === target.toLowerCase()) return;
    const id = parts.relate(part, type, target);
    if (type === 'connections') putBeforeStyles(parts, part, id);
  });
}

const numbered = /^rId([1-9]\d*)$/;
const numberOf = (id = '') => Number(numbered.exec(id)?.[1] ?? Number.NaN);

function putBeforeStyles(parts: PartList, part: string, added: string): void {
  const links = elementChildren(parts.tree(relationshipsPart(part)).root);
  const later = links
    .filter(({ attrs }) => /\/(?:styles|sharedStrings)$/.test(attrs.get('Type') ?? ''))
    .map(({ attrs }) => numberOf(attrs.get('Id')));
  const first = Math.min(...later);
  // Without such parts, or with ids of another form, the new link stays at the end.
  if (!Number.isFinite(first)) return;
  const renamed = new Map<string, string>([[added, `rId${first}`]]);
  for (const { attrs } of links) {
    const id = attrs.get('Id') ?? '';
    if (id !== added && numberOf(id) >= first) renamed.set(id, `rId${numberOf(id) + 1}`);
  }
  for (const { attrs } of links) attrs.set('Id', renamed.get(attrs.get('Id') ?? '') ?? attrs.get('Id')!);
  renameLinks(parts.tree(part).root, renamed);
}

function renameLinks(element: RawElement, renamed: ReadonlyMap<string, string>): void {
  for (const [name, value] of element.attrs) {
    const id = name.endsWith(':id') && renamed.get(value);
    if (id) element.attrs.set(name, id);
  }
  for (const each of elementChildren(element)) renameLinks(each, renamed);
}
