// A link from one part to another, numbered where other programs look for it.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { changeParts } from './edit-markup.ts';

/**
 * Links a part to another one, unless such a link is there. A workbook's connections stand before its styles and
 * texts, whose ids make room. Call it within a step.
 */
export function relationship(editor: WorkbookEditor, part: string, type: string, target: string): void {
  changeParts(editor, parts => {
    if (parts.related(part, type)?.toLowerCase() === target.toLowerCase()) return;
    const id = parts.relate(part, type, target);
    if (type === 'connections') putBeforeStyles(parts, part, id);
  });
}

const numbered = /^rId([1-9]\d*)$/;
const numberOf = (id = '') => Number(numbered.exec(id)?.[1] ?? Number.NaN);

function putBeforeStyles(parts: WorkbookParts, part: string, added: string): void {
  const links = elements(first(parts.write(relationshipsPart(part)))!);
  const later = links
    .filter(each => /\/(?:styles|sharedStrings)$/.test(attribute(each, 'Type') ?? ''))
    .map(each => numberOf(attribute(each, 'Id')));
  const lowest = Math.min(...later);
  // Without such parts, or with ids of another form, the new link stays at the end.
  if (!Number.isFinite(lowest)) return;
  const renamed = new Map<string, string>([[added, `rId${lowest}`]]);
  const ids = links.map(each => attribute(each, 'Id') ?? '');
  for (const id of ids) if (id !== added && numberOf(id) >= lowest) renamed.set(id, `rId${numberOf(id) + 1}`);
  for (const [at, each] of links.entries()) setAttribute(each, 'Id', renamed.get(ids[at]) ?? ids[at]);
  renameLinks(parts.root(part), renamed);
}

function renameLinks(element: LosslessNode, renamed: ReadonlyMap<string, string>): void {
  for (const [name, value] of attributeEntries(element)) {
    const id = name.endsWith(':id') && renamed.get(value);
    if (id) setAttribute(element, name, id);
  }
  for (const each of elements(element)) renameLinks(each, renamed);
}
