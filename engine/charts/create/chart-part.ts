// Where charts are stored: each in a part of its own, which a frame of the document names. The younger kinds have parts of
// another form, and older programs see something else in the place of their frames.
import { isNewerRoot, newerSeries } from '#charts/data/newer-data.ts';
import { type ChartFormName, isNewerForm } from '#charts/design/forms.ts';
import { chartNamespace, chartType, type NewChart, newChart, withLetters } from '#charts/design/new-chart.ts';
import { newerChart, newerChartNamespace } from '#charts/design/newer-chart.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { parentOf, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { tr } from '#types/tr.ts';
import { addStyleParts } from './style-parts.ts';

/** The chart of a document by the relationship that its frame names. */
export interface ChartLink {
  readonly id: string;
  /** The namespace that a program has to know to show it; nothing for the older kinds. */
  readonly needs?: readonly [prefix: string, uri: string];
}

const drawings = 'http://schemas.microsoft.com/office/drawing';

const needsOf = (root: LosslessNode): NonNullable<ChartLink['needs']> =>
  newerSeries(root).some(series => attribute(series, 'layoutId') === 'funnel')
    ? ['cx2', `${drawings}/2015/10/21/chartex`]
    : ['cx1', `${drawings}/2015/9/8/chartex`];

const newerRelationship = 'http://schemas.microsoft.com/office/2014/relationships/chartEx';
const newerType = 'application/vnd.ms-office.chartex+xml';

/** A slide is read from further away than a page. */
const slideScale = 4 / 3;

const isSlide = (owner: string) => owner.startsWith('ppt/');

/** How large the letters of new elements are, beside those on a page. */
export const letterScaleFor = (owner: string): number => (isSlide(owner) ? slideScale : 1);

/** A new chart, for the part that is to show it. */
export function chartFor(
  owner: string,
  chart: Omit<NewChart, 'form' | 'hasGround'> & { readonly form: ChartFormName },
): LosslessNode {
  const { form } = chart;
  if (isNewerForm(form)) return newerChart({ ...chart, form });
  const root = newChart({ ...chart, form, hasGround: owner.startsWith('xl/') });
  return isSlide(owner) ? parseElement(withLetters(serialize(root), slideScale)) : root;
}

/** Adds the part of a chart; `dress` may change it before its owner is told of it. */
export function addChartPart(
  parts: StagedParts,
  owner: string,
  root: LosslessNode,
  dress: (part: string) => void = () => {},
): ChartLink {
  const folder = owner.slice(0, owner.indexOf('/'));
  const isNewer = isNewerRoot(root);
  const name = `${folder}/charts/${isNewer ? 'chartEx1' : 'chart1'}.xml`;
  const part = parts.add(name, serialize(root), isNewer ? newerType : chartType);
  addStyleParts(parts, part, { id: isNewer ? 395 : 201, scale: letterScaleFor(owner) });
  dress(part);
  const id = parts.relate(owner, isNewer ? newerRelationship : 'chart', part);
  return { id, ...(isNewer && { needs: needsOf(root) }) };
}

/** What a frame holds of its chart. */
export function chartGraphic({ id, needs }: ChartLink): LosslessNode {
  const [prefix, uri] = needs ? ['cx', newerChartNamespace] : ['c', chartNamespace];
  const declared = {
    [`xmlns:${prefix}`]: uri!,
    'xmlns:r': 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  };
  return create('a:graphic', { 'xmlns:a': 'http://schemas.openxmlformats.org/drawingml/2006/main' }, [
    create('a:graphicData', { uri: uri! }, [create(`${prefix}:chart`, { ...declared, 'r:id': id })]),
  ]);
}

/** What older programs show instead. */
export const olderText = (): string => tr('This chart can’t be shown by your version of the program.');

/** The frame, with something else for programs that don't know the kind. */
export function withFallback(
  frame: LosslessNode,
  { needs }: ChartLink,
  fallback: () => LosslessNode,
): LosslessNode {
  if (!needs) return frame;
  const [prefix, uri] = needs;
  const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';
  return create('mc:AlternateContent', { 'xmlns:mc': compatibility }, [
    create('mc:Choice', { [`xmlns:${prefix}`]: uri, Requires: prefix }, [frame]),
    create('mc:Fallback', {}, [fallback()]),
  ]);
}

/** Has a frame name another chart. `parent` holds the frame, or what offers it beside something else. */
export function reframe(
  parent: LosslessNode,
  frame: LosslessNode,
  link: ChartLink,
  fallback: () => LosslessNode,
): void {
  const [graphic] = walk(frame, 'graphic');
  const owner = graphic && parentOf(frame, graphic);
  const held = parent.children.findIndex(
    child => child === frame || (typeof child !== 'string' && parentOf(child, frame) !== undefined),
  );
  if (!graphic || !owner || held < 0) throw new Error('The frame holds no chart');
  owner.children.splice(owner.children.indexOf(graphic), 1, chartGraphic(link));
  parent.children.splice(held, 1, withFallback(frame, link, fallback));
}
