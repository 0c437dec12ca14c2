// Places managers above their reports: organization charts and hierarchies. One box's width is the unit until all of
// them are made as large as the room allows.
import { attr, attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import { ledLine, type Point } from './led-lines.ts';
import { boundsOf, type Pass, shareOf } from './pass.ts';
import { byHand, handScale, measuresOthers, type Size } from './sizes.ts';

/** A connector with its corners, from the manager to the report. */
export interface Elbow {
  readonly node: PresentationNode;
  readonly ends: Ends;
  readonly points: readonly Point[];
}

type Ends = readonly [manager: PresentationNode, report: PresentationNode];

interface Metrics {
  readonly height: number;
  /** The chart grows from one side to the other: what is its width here is seen as a height. */
  readonly isLying: boolean;
  /** Between a box and the row below it. */
  readonly below: number;
  /** Between neighboring subtrees. */
  readonly beside: number;
  /** Between boxes of neighboring subtrees that stand one above the other. Only resized boxes shift their rows. */
  readonly above: number;
}

interface Report {
  readonly connector: PresentationNode | undefined;
  readonly branch: Branch;
}

interface Branch {
  readonly root: PresentationNode;
  readonly box: PresentationNode;
  readonly reports: readonly Report[];
  readonly assistants: readonly Report[];
  readonly hang: 'row' | 'columns' | { readonly side: 'l' | 'r'; readonly offset: number };
  /** Its reports run from right to left. */
  readonly isBackward: boolean;
}

interface Laid {
  readonly boxes: readonly { readonly node: PresentationNode; readonly box: Box }[];
  readonly elbows: readonly Elbow[];
}

/** Places all boxes below the outermost node of a hierarchy, and keeps the corners of its connectors. */
export function placeHierarchy(node: PresentationNode, room: Box, pass: Pass): void {
  const roots =
    node.algorithm === 'hierRoot' ? [node] : node.children.filter(each => each.algorithm === 'hierRoot');
  const branches = roots.flatMap(each => branchOf(each) ?? []);
  if (branches.length === 0) return;
  const { aspect, widest, ...gaps } = constantsOf(node, branches[0]!.root, room, pass);
  // Some charts grow from one side to the other: they are laid out upright and turned over.
  const align = roots[0]!.parameters.hierAlign ?? '';
  const isLying = /^[lr]/.test(align);
  const [below, beside] = [gaps.below, gaps.beside].map(gap => (isLying ? gap / aspect : gap)) as [
    number,
    number,
  ];
  const isUneven = [...withDescendants(node)].some(isResized);
  const height = isLying ? 1 / aspect : aspect;
  const metrics = { isLying, height, below, beside, above: isUneven ? beside : 0 };
  const laid = packed(
    (isBackward(node) ? branches.toReversed() : branches).map(branch => layOut(branch, metrics)),
    metrics,
  ).all;
  const bounds = boundsOf(laid.boxes.map(({ box }) => box));
  const [across, down] = isLying ? [bounds.h, bounds.w] : [bounds.w, bounds.h];
  const unit = Math.min(widest * (isLying ? aspect : 1), room.w / across, room.h / down);
  const left = room.x + (room.w - across * unit) * shareOf(alignment(node));
  const top = room.y + (room.h - down * unit) * shareOf(node.parameters.vertAlign);
  const at = ({ x, y }: Point, wide = 0): Point => {
    const own = { x: (x - bounds.x) * unit, y: (y - bounds.y) * unit };
    if (!isLying) return { x: left + own.x, y: top + own.y };
    const ahead = align.startsWith('r') ? across * unit - own.y - wide : own.y;
    return { x: left + ahead, y: top + own.x };
  };
  const isFollowed = measuresOthers(node);
  const rooms = new Map<PresentationNode, Box>();
  for (const { node: member, box } of laid.boxes) {
    const [w, h] = isLying ? [box.h, box.w] : [box.w, box.h];
    const size = { w: w * unit, h: h * unit };
    const own = { ...at(box, size.w), ...size };
    rooms.set(member, own);
    const plain = beforeScaling(own, chosenScale(member));
    pass.place(member, byHand(member, plain));
    if (isFollowed) pass.values.fit(member, { w: plain.w, h: plain.h });
  }
  const endAt = (place: PresentationNode) => ({ place, room: rooms.get(place)! });
  for (const { node: line, ends, points } of laid.elbows) {
    const corners = points.map(point => at(point));
    pass.elbows.set(line, ledLine(corners, [endAt(ends[0]), endAt(ends[1])], pass));
  }
}

/** A line of places holds its chart where it aligns all of them. */
const alignment = ({ parameters, parent }: PresentationNode) =>
  parameters.horzAlign ?? (parent?.algorithm === 'lin' ? parent.parameters.horzAlign : undefined);

interface Constants {
  readonly aspect: number;
  readonly below: number;
  readonly beside: number;
  /** Boxes are never wider than this, in millimeters. */
  readonly widest: number;
}

/** Shares of a box's width, from what the constraints give to the chart's own boxes, roots and rows. */
function constantsOf(holder: PresentationNode, root: PresentationNode, room: Box, pass: Pass): Constants {
  // What stands above it has applied its own constraints already.
  pass.values.apply(holder, room);
  const [box, reports] = root.children.filter(each => each.algorithm !== 'conn');
  const value = (node: PresentationNode | undefined, type: string) => {
    const found = node && pass.values.get(node, type);
    return found !== undefined && Number.isFinite(found) && found > 0 ? found : undefined;
  };
  const height = value(box, 'h');
  const width = value(box, 'w') ?? (height && height * 2) ?? room.w * 10;
  return {
    aspect: (height ?? width / 2) / width,
    below: (value(root, 'sp') ?? width * usualGap) / width,
    beside: (value(reports, 'sibSp') ?? value(holder, 'sibSp') ?? width * usualGap) / width,
    widest: (box && pass.values.wantedWidth(box)) ?? width,
  };
}

const usualGap = 0.21;

const isBackward = (holder: PresentationNode | undefined) => holder?.parameters.linDir === 'fromR';

/** Nothing for a place that shows no item: all below it is left out too. */
function branchOf(root: PresentationNode): Branch | undefined {
  const [box, reports, assistants] = root.children.filter(each => each.algorithm !== 'conn');
  if (!box || !showsText(box)) return undefined;
  return {
    root,
    box,
    reports: reportsOf(reports),
    assistants: reportsOf(assistants),
    hang: hangOf(root, reports),
    isBackward: isBackward(reports),
  };
}

const showsText = (node: PresentationNode): boolean =>
  node.algorithm === 'tx' || node.children.some(showsText);

function reportsOf(holder: PresentationNode | undefined): readonly Report[] {
  const found: Report[] = [];
  let connector: PresentationNode | undefined;
  for (const each of holder?.children ?? []) {
    if (each.algorithm === 'conn') {
      connector = each;
      continue;
    }
    const branch = branchOf(each);
    if (branch) found.push({ connector, branch });
    connector = undefined;
  }
  return found;
}

function hangOf(root: PresentationNode, reports: PresentationNode | undefined): Branch['hang'] {
  const { secLinDir, linDir, chAlign } = reports?.parameters ?? {};
  if (secLinDir) return 'columns';
  const isOffset = (each: XmlNode) =>
    attr(each, 'type') === 'alignOff' && attrIfAny(each, 'for') === undefined;
  const offset = Number(attrIfAny(root.constraints.find(isOffset), 'val') ?? Number.NaN);
  if (linDir !== 'fromT' || !Number.isFinite(offset)) return 'row';
  return { side: chAlign === 'l' ? 'r' : 'l', offset };
}

const moved = ({ boxes, elbows }: Laid, dx: number, dy: number): Laid => ({
  boxes: boxes.map(({ node, box }) => ({ node, box: { ...box, x: box.x + dx, y: box.y + dy } })),
  elbows: elbows.map(({ points, ...elbow }) => ({
    ...elbow,
    points: points.map(({ x, y }) => ({ x: x + dx, y: y + dy })),
  })),
});

const joined = (parts: readonly Laid[]): Laid => ({
  boxes: parts.flatMap(({ boxes }) => boxes),
  elbows: parts.flatMap(({ elbows }) => elbows),
});

/** Only some layouts lead their lines around corners. */
function elbow(node: PresentationNode | undefined, ends: Ends, ...points: readonly Point[]): Laid {
  const isBent = node?.parameters.connRout === 'bend';
  const corners = isBent ? points : [points[0]!, points.at(-1)!];
  return { boxes: [], elbows: node ? [{ node, ends, points: corners }] : [] };
}

/** Boxes are one wide, unless somebody made them larger or smaller. */
function sizeOf({ box }: Branch, { height, isLying }: Metrics): Size {
  const { w, h } = chosenScale(box);
  return isLying ? { w: h, h: height * w } : { w, h: height * h };
}

/** By how much somebody resized a box, or the shape in it. */
function chosenScale(box: PresentationNode): Size {
  const own = handScale(box);
  const inner = box.children.find(isResized);
  const within = inner ? handScale(inner) : { w: 1, h: 1 };
  return { w: own.w * within.w, h: own.h * within.h };
}

function isResized(node: PresentationNode): boolean {
  const { w, h } = handScale(node);
  return w !== 1 || h !== 1;
}

function beforeScaling({ x, y, w, h }: Box, scale: Size): Box {
  const [width, height] = [w / scale.w, h / scale.h];
  return { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
}

/** A branch with the middle of its uppermost box at 0. */
function layOut(branch: Branch, metrics: Metrics): Laid {
  const { w, h } = sizeOf(branch, metrics);
  const own: Laid = { boxes: [{ node: branch.box, box: { x: -w / 2, y: 0, w, h } }], elbows: [] };
  const { lines, foot: top } = besideLine(branch, h + metrics.below, metrics);
  const reports = branch.hang === 'row' ? inRow(branch, top, metrics) : hanging(branch, top, metrics);
  return joined([own, ...lines, reports]);
}

/** Assistants in pairs, each with all that hangs below it, half a gap off the line that leads down. */
function besideLine(
  manager: Branch,
  start: number,
  metrics: Metrics,
): { readonly lines: readonly Laid[]; readonly foot: number } {
  const { box, assistants } = manager;
  const { below, beside } = metrics;
  const bottom = { x: 0, y: sizeOf(manager, metrics).h };
  let [top, foot] = [start, start];
  const lines = assistants.map(({ connector, branch }, at) => {
    const isLeft = at % 2 === 0;
    if (isLeft) top = foot;
    const part = layOut(branch, metrics);
    const bounds = boundsOf(part.boxes.map(({ box }) => box));
    foot = Math.max(foot, top + bounds.h + below);
    const middle = isLeft ? -beside / 2 - (bounds.x + bounds.w) : beside / 2 - bounds.x;
    const { w, h } = sizeOf(branch, metrics);
    const side = { x: middle + (isLeft ? w : -w) / 2, y: top + h / 2 };
    return joined([
      moved(part, middle, top),
      elbow(connector, [box, branch.box], bottom, { x: 0, y: side.y }, side),
    ]);
  });
  return { lines, foot };
}

/** Reports side by side, the outer edges of the first and the last equally far from the manager's middle. */
function inRow(manager: Branch, top: number, metrics: Metrics): Laid {
  const { box, reports: all, isBackward } = manager;
  if (all.length === 0) return joined([]);
  const reports = isBackward ? all.toReversed() : all;
  const { shifts, all: placed } = packed(
    reports.map(({ branch }) => layOut(branch, metrics)),
    metrics,
  );
  const [first, last] = [reports[0]!, reports.at(-1)!].map(({ branch }) => sizeOf(branch, metrics).w);
  const middle = (shifts[0]! - first! / 2 + shifts.at(-1)! + last! / 2) / 2;
  const bottom = { x: 0, y: sizeOf(manager, metrics).h };
  const bend = top - metrics.below / 2;
  const lines = reports.map(({ connector, branch }, at) => {
    const x = shifts[at]! - middle;
    return elbow(connector, [box, branch.box], bottom, { x: 0, y: bend }, { x, y: bend }, { x, y: top });
  });
  return joined([moved(placed, -middle, top), ...lines]);
}

/** Subtrees as near to each other as they come: one may slide over the free room below its neighbor. */
function packed(
  parts: readonly Laid[],
  gaps: Metrics,
): { readonly shifts: readonly number[]; readonly all: Laid } {
  const shifts: number[] = [];
  let all: Laid = { boxes: [], elbows: [] };
  for (const part of parts) {
    const shift = shifts.length === 0 ? 0 : shiftBeside(all, part, gaps);
    shifts.push(shift);
    all = joined([all, moved(part, shift, 0)]);
  }
  return { shifts, all };
}

function shiftBeside(placed: Laid, next: Laid, { beside: gap, above }: Metrics): number {
  const near = gap * 1e-6 - above;
  let shift = Number.NEGATIVE_INFINITY;
  const keepApart = (left: readonly Box[], right: readonly Box[]) => {
    for (const one of left)
      for (const other of right)
        if (one.y < other.y + other.h - near && other.y < one.y + one.h - near)
          shift = Math.max(shift, one.x + one.w + gap - other.x);
  };
  const [before, after] = [placed, next].map(({ boxes }) => boxes.map(({ box }) => box)) as [Box[], Box[]];
  keepApart(before, after);
  // A line along the edge of a neighbor's box would look as if it led there.
  keepApart(before, uprightLines(next));
  keepApart(uprightLines(placed), after);
  if (Number.isFinite(shift)) return shift;
  const [all, own] = [boundsOf(before), boundsOf(after)];
  return all.x + all.w + gap - own.x;
}

const uprightLines = ({ elbows }: Laid): readonly Box[] =>
  elbows.flatMap(({ points }) =>
    points.slice(1).flatMap((to, at) => {
      const from = points[at]!;
      return from.x === to.x ? [{ x: to.x, y: from.y, w: 0, h: to.y - from.y }] : [];
    }),
  );

/** Reports one below the other, in one column beside the manager's line or in two. */
function hanging(manager: Branch, top: number, metrics: Metrics): Laid {
  const { box, reports, hang } = manager;
  const { beside } = metrics;
  const bottom = { x: 0, y: sizeOf(manager, metrics).h };
  const parts = reports.map(({ branch }) => layOut(branch, metrics));
  const bounds = parts.map(({ boxes }) => boundsOf(boxes.map(({ box }) => box)));
  const isPaired = hang === 'columns';
  const widest = Math.max(0, ...bounds.filter((_, at) => at % 2 === 0).map(({ w }) => w));
  const near = typeof hang === 'object' ? hang.offset - 0.5 : 0;
  let y = top;
  return joined(
    parts.map((part, at) => {
      const { x, w } = bounds[at]!;
      const { connector, branch } = reports[at]!;
      const own = sizeOf(branch, metrics);
      const isLeft = isPaired ? at % 2 === 0 : typeof hang === 'object' && hang.side === 'l';
      const left = isPaired ? (isLeft ? -beside / 2 - widest : beside / 2) : isLeft ? -near - w : near;
      const place = { x: left - x, y };
      const side = { x: place.x + (isLeft ? own.w : -own.w) / 2, y: y + own.h / 2 };
      const line = elbow(connector, [box, branch.box], bottom, { x: 0, y: side.y }, side);
      if (!isPaired) y += bounds[at]!.h + beside;
      else if (!isLeft || at === parts.length - 1)
        y += Math.max(bounds[at]!.h, isLeft ? 0 : bounds[at - 1]!.h) + beside;
      return joined([moved(part, place.x, place.y), line]);
    }),
  );
}
