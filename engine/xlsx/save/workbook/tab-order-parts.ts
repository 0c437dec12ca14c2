// Scripts take `sheet1.xml` for the first sheet: after tabs came, went or moved, a file names the parts of its worksheets in
// the order of the tabs. The open workbook keeps its own names.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { contentTypesPart, ownTypeEntry } from '#core/package/content-types.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { relationshipsPart, relativeTarget, resolvePart } from '#core/package/relationships.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { linkOf } from '#core/package/stored-links.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const usualName = /^xl\/worksheets\/sheet\d+\.xml$/;

/** `sheets` are the parts of the worksheets in the order of their tabs. The same package where nothing is to be renamed. */
export function withTabOrder(
  saved: OfficePackage,
  { part }: Workbook,
  sheets: readonly string[],
): OfficePackage {
  const staged = new StagedParts(saved);
  const names = newNames(saved, sheets);
  const links = relationshipsPart(part);
  if (names.size > 0) renameParts(staged, part, links, names);
  numberLinks(staged, part, links);
  const changed = changedPackage(saved, staged);
  if (names.size === 0) return changed;
  const versions = Object.entries(changed.partVersions()).map(
    ([name, version]) => [names.get(name) ?? name, version] as const,
  );
  return OfficePackage.fromParts(Object.fromEntries(versions), { template: saved });
}

/** Worksheets with their relationships; nothing where a name belongs to somebody else. */
function newNames(saved: OfficePackage, sheets: readonly string[]): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  const stays = new Map<string, string>();
  if (!sheets.every(sheet => usualName.test(sheet))) return names;
  for (const [at, sheet] of sheets.entries()) {
    const wanted = `xl/worksheets/sheet${at + 1}.xml`;
    if (wanted === sheet) continue;
    names.set(sheet, wanted);
    const [links, wantedLinks] = [relationshipsPart(sheet), relationshipsPart(wanted)];
    if (saved.has(links)) names.set(links, wantedLinks);
    else stays.set(wantedLinks, sheet);
  }
  const isTaken = (name: string) => saved.has(name) && !names.has(saved.partName(name));
  return [...names.values(), ...stays.keys()].some(isTaken) ? new Map() : names;
}

function renameParts(
  staged: StagedParts,
  workbook: string,
  links: string,
  names: ReadonlyMap<string, string>,
): void {
  const types = staged.write(contentTypesPart);
  const entries = [...names].map(([name, wanted]) => [ownTypeEntry(types, name), wanted] as const);
  for (const [entry, wanted] of entries) if (entry) setAttribute(entry, 'PartName', `/${wanted}`);
  for (const link of elements(first(staged.write(links))!)) {
    const { target, external } = linkOf(link);
    if (external) continue;
    const wanted = names.get(staged.partName(resolvePart(workbook, target)));
    if (wanted)
      setAttribute(link, 'Target', target.startsWith('/') ? `/${wanted}` : relativeTarget(workbook, wanted));
  }
}

/** Where the sheets have just the ids from `rId1` on, these follow the tabs, too. */
function numberLinks(staged: StagedParts, workbook: string, links: string): void {
  const idOf = (sheet: LosslessNode) => attributeEntries(sheet).find(([name]) => name.endsWith(':id'));
  const listOf = (tree: LosslessNode) => elements(first(first(tree), 'sheets')!, 'sheet');
  const ids = listOf(staged.read(workbook)).map(sheet => idOf(sheet)?.[1] ?? '');
  const wanted = new Map(ids.map((id, at) => [id, `rId${at + 1}`]));
  const isTheirs = wanted.size === ids.length && [...wanted.values()].every(id => wanted.has(id));
  if (!isTheirs || ids.every(id => wanted.get(id) === id)) return;
  for (const sheet of listOf(staged.write(workbook))) {
    const [name, id] = idOf(sheet)!;
    setAttribute(sheet, name, wanted.get(id)!);
  }
  for (const link of elements(first(staged.write(links))!)) {
    const id = wanted.get(attribute(link, 'Id') ?? '');
    if (id) setAttribute(link, 'Id', id);
  }
}
