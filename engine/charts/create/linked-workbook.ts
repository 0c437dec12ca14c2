// Charts whose cells lie in a workbook of their own somewhere else. Nothing here reads that file: whoever was allowed to
// hands it in.
import { areasOf } from '#charts/data/area.ts';
import { refreshCaches } from '#charts/data/caches.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { readSources } from '#charts/data/series-sources.ts';
import { linkWorkbook } from '#charts/design/new-chart.ts';
import { renewPiledTexts } from '#charts/edit/series/piled-texts.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { showsHidden, writeValue } from '#charts/stored/values.ts';
import { fromBase64 } from '#core/bytes/base64.ts';
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { tr } from '#types/tr.ts';
import { chartWorkbooks } from './chart-workbook.ts';
import { followHidden } from './follow-hidden.ts';
import { followChart, forgetFollowed } from './followed-chart.ts';
import { assertSheets } from './lacking-cells.ts';
import { renameSheets, withoutFile } from './own-references.ts';

const dataOf = (root: LosslessNode) => first(first(root, 'chartData') ?? root, 'externalData');

function linkOf(parts: StagedParts, part: string, root: LosslessNode) {
  const id = attribute(dataOf(root), 'id');
  return parts.relationships(part).find(each => each.id === id && each.external);
}

/** The address of the file behind a chart, as the chart has it; nothing for one that brings its cells along. */
export function linkedWorkbook(parts: StagedParts, part: string): string | undefined {
  const root = first(parts.read(part));
  return root && linkOf(parts, part, root)?.target;
}

/** Whether the chart takes over what its file holds whenever its document is opened. */
export const updatesItself = (parts: StagedParts, part: string): boolean => {
  const data = dataOf(first(parts.read(part))!);
  return /^(?:1|true)$/.test(valueIn(data, 'autoUpdate') ?? attribute(data, 'autoUpdate') ?? '');
};

export function setUpdatesItself(root: LosslessNode, isOn: boolean): void {
  const data = dataOf(root);
  if (!data) throw new ChartEditError(tr('This chart isn’t linked to a file.'));
  // The younger kinds say it in an attribute.
  if (isNewerRoot(root))
    setAttribute(
      data,
      attributeName(data, 'autoUpdate') ?? sameNamespace(root, 'autoUpdate'),
      String(Number(isOn)),
    );
  else writeValue(data, 'autoUpdate', isOn);
}

/** Has a chart without cells of its own read a file. */
export function addLink(parts: StagedParts, part: string, address: string): void {
  const root = first(parts.write(part))!;
  linkWorkbook(root, parts.relateOutside(part, 'oleObject', address));
  nameFile(root, decodedName(address));
}

/** A chart that takes the place of another one reads the same file. */
export function takeLink(parts: StagedParts, from: string, to: string): void {
  const root = first(parts.read(from));
  const link = root && linkOf(parts, from, root);
  if (link) linkWorkbook(first(parts.write(to))!, parts.relateOutside(to, link.type, link.target));
}

/** Takes over what the file's cells hold now, or leaves the file behind (null): the numbers stay then. */
export function followLink(
  parts: StagedParts,
  part: string,
  root: LosslessNode,
  workbook: string | null,
  source?: string,
): void {
  const link = linkOf(parts, part, root);
  if (!link) throw new ChartEditError(tr('This chart isn’t linked to a file.'));
  if (workbook === null) {
    renameSheets(root, withoutFile);
    forgetFollowed(root);
    removeChildren(first(root, 'chartData') ?? root, 'externalData');
    parts.unlink(part, new Set([link.id]));
    return;
  }
  if (source !== undefined && source !== link.target) {
    const data = dataOf(root)!;
    setAttribute(data, attributeName(data, 'id')!, parts.relateOutside(part, link.type, source));
    parts.unlink(part, new Set([link.id]));
    nameFile(root, decodedName(source));
  }
  const bytes = fromBase64(workbook);
  const read = (showsAll: boolean): ReadCells => {
    const cells = chartWorkbooks().cellsOf(bytes, showsAll);
    return reference => cells(withinFile(reference));
  };
  followChart(root, name => chartWorkbooks().chartsNamed(bytes, name), read(true));
  // Series may have lost their cells long ago.
  const placed = readSources(root).filter(({ values }) => areasOf(values.replace(/^=/, '')));
  assertSheets(placed, read(true));
  const shown = read(showsHidden(root));
  followHidden(root, read(true), shown);
  refreshCaches(root, shown);
  renewPiledTexts(root);
}

/** The name of the file at an address, as people write it. */
export function decodedName(address: string): string {
  const name = address.slice(Math.max(address.lastIndexOf('/'), address.lastIndexOf('\\')) + 1);
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Has the references name this file. */
function nameFile(root: LosslessNode, file: string): void {
  renameSheets(root, sheet => `[${file}]${withoutFile(sheet)}`);
}

/** References name the file, too: '[Book.xlsx]Sheet 1'!$A$1. */
const withinFile = (reference: string) => reference.replace(/('?)[^'![\],]*\[[^\]]*\]/g, '$1');
