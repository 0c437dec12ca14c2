// The records of an old chart as a tree: between a begin and an end mark stands what belongs to the record before.
import type { BiffRecord } from '#legacy/workbook/records/biff-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';

/**
 * A record with the records that belong to it. `chartTree` builds these nodes in one pass over the
 * flat list, and `childOf` and `childrenOf` look through the direct children of a node, so a
 * deeper record is reached by one call for each level. Begin and end marks shape the tree but
 * don't appear in it.
 */
export interface ChartNode {
  readonly type: number;
  readonly data: Uint8Array;
  readonly children: readonly ChartNode[];
}

/** Types of records, by the names that their purpose has here. */
export const CHART = {
  begin: 0x1033,
  end: 0x1034,
  chart: 0x1002,
  series: 0x1003,
  dataFormat: 0x1006,
  line: 0x1007,
  marker: 0x1009,
  area: 0x100a,
  pie: 0x100b,
  label: 0x100c,
  text: 0x100d,
  group: 0x1014,
  legend: 0x1015,
  barGroup: 0x1017,
  lineGroup: 0x1018,
  pieGroup: 0x1019,
  areaGroup: 0x101a,
  scatterGroup: 0x101b,
  extraLine: 0x101c,
  axis: 0x101d,
  tick: 0x101e,
  valueRange: 0x101f,
  categoryRange: 0x1020,
  axisLine: 0x1021,
  textBox: 0x1025,
  font: 0x1026,
  objectLink: 0x1027,
  frame: 0x1032,
  plotArea: 0x1035,
  view3d: 0x103a,
  upDownBar: 0x103d,
  radarGroup: 0x103e,
  surfaceGroup: 0x103f,
  filledRadarGroup: 0x1040,
  axes: 0x1041,
  options: 0x1044,
  seriesGroup: 0x1045,
  seriesParent: 0x104a,
  trend: 0x104b,
  numberFormat: 0x104e,
  textRuns: 0x1050,
  reference: 0x1051,
  smooth: 0x105d,
  secondPieGroup: 0x1061,
  dateRange: 0x1062,
  keptList: 0x1065,
  fill: 0x1066,
  exactLook: 0x8a4,
  exactLetters: 0x8a5,
} as const;

/**
 * Limits how many nodes can be open at once, the top included, however many begin marks a file
 * has.
 */
const deepest = 32;

/** The top of the tree stands for the chart's whole part. */
export function chartTree(records: readonly BiffRecord[]): ChartNode {
  // The same shape as `ChartNode`, but with children that can still grow; callers get it as
  // read-only.
  interface OpenNode {
    readonly type: number;
    readonly data: Uint8Array;
    readonly children: OpenNode[];
  }
  const top: OpenNode = { type: 0, data: new Uint8Array(), children: [] };
  const open = [top];
  for (const record of records) {
    const into = open.at(-1)!;
    if (record.type === CHART.begin) {
      // The record just before the mark becomes the parent. If there is none, the current node is
      // opened a second time, so that the end mark closes that entry and not its real parent.
      if (open.length < deepest) open.push(into.children.at(-1) ?? into);
    } else if (record.type === CHART.end) {
      // The top is never closed, so surplus end marks do nothing and there is always a node to add
      // to.
      if (open.length > 1) open.pop();
    } else into.children.push({ type: record.type, data: joinedData(record), children: [] });
  }
  return top;
}

/**
 * Gives the first match where several exist. It accepts undefined, so calls can be nested without
 * checks between them.
 */
export const childOf = (node: ChartNode | undefined, type: number): ChartNode | undefined =>
  node?.children.find(child => child.type === type);

/**
 * Keeps the order of the file, which numbers the series, and gives an empty list for a missing
 * node.
 */
export const childrenOf = (node: ChartNode | undefined, type: number): readonly ChartNode[] =>
  node?.children.filter(child => child.type === type) ?? [];
