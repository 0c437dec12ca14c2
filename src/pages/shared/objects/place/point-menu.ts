// The menu of a point or a line of an outline while its points are edited.
import {
  closedPath,
  isCurved,
  type NodeKind,
  nodeKind,
  openedAt,
  withLineKind,
  withNodeKind,
  withoutLine,
} from '#drawing/outlines/node-commands.ts';
import {
  type Insertion,
  type NodePath,
  type NodePlace,
  withNodeOn,
  withoutNode,
} from '#drawing/outlines/nodes.ts';
import { type Command, command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';

/** `place` is the point that is chosen from then on; none where it went. */
export interface PointEdit extends Omit<Insertion, 'place'> {
  readonly place?: NodePlace | undefined;
}

export interface PointMenu {
  readonly entries: readonly string[];
  readonly commands: ReadonlyMap<string, Command>;
}

const kinds: readonly (readonly [NodeKind, label: string])[] = [
  ['smooth', tr('Smooth Point')],
  ['straight', tr('Straight Point')],
  ['corner', tr('Corner Point')],
];

/**
 * For a point, or with `t` for the line behind it, so far along. `edit` takes over what a command makes; what wouldn't change
 * anything is disabled.
 */
export function pointMenu(
  paths: readonly NodePath[],
  place: NodePlace & { readonly t?: number },
  edit: (name: string, made: PointEdit) => void,
  leave: () => void,
): PointMenu {
  const { path, node, t } = place;
  const isLine = t !== undefined;
  const { nodes, closed } = paths[path]!;
  const entry = (id: string, label: string, made: PointEdit | undefined, checked?: boolean) =>
    command(id, label, () => made && edit(label, made), {
      enabled: made !== undefined || checked === true,
      ...(checked !== undefined && { checked }),
    });
  const kept = (changed: readonly NodePath[] | undefined): PointEdit | undefined =>
    changed && changed.length > 0 ? { paths: changed, ...(!isLine && { place }) } : undefined;
  const without = (changed: readonly NodePath[] | undefined): PointEdit | undefined =>
    changed && changed.length > 0 ? { paths: changed } : undefined;

  // Behind the last point of an open path there is no line: a new one comes before it.
  const isEnd = !isLine && !closed && node === nodes.length - 1;
  const added = withNodeOn(paths, { path, node: isEnd ? node - 1 : node }, t ?? 0.5);
  const opened = isLine ? without(withoutLine(paths, place)) : undefined;
  const openedHere = isLine ? undefined : openedAt(paths, place);
  const ends = closed
    ? entry(
        'points.open',
        tr('Open Path'),
        isLine ? opened : openedHere && { paths: openedHere, place: { path, node: 0 } },
      )
    : entry('points.close', tr('Close Path'), without(closedPath(paths, path)));
  const own = isLine
    ? [
        entry('points.deleteLine', tr('Delete Segment'), without(withoutLine(paths, place))),
        ends,
        undefined,
        entry(
          'points.straightLine',
          tr('Straight Segment'),
          kept(withLineKind(paths, place, 'straight')),
          !isCurved(paths, place),
        ),
        entry(
          'points.curvedLine',
          tr('Curved Segment'),
          kept(withLineKind(paths, place, 'curved')),
          isCurved(paths, place),
        ),
      ]
    : [
        entry('points.delete', tr('Delete Point'), without(withoutNode(paths, place))),
        ends,
        undefined,
        ...kinds.map(([kind, label]) =>
          entry(
            `points.${kind}`,
            label,
            kept(withNodeKind(paths, place, kind)),
            nodeKind(nodes[node]!) === kind,
          ),
        ),
      ];
  const listed = [
    entry('points.add', tr('Add Point'), added),
    ...own,
    undefined,
    command('points.leave', tr('Exit Edit Points'), leave),
  ];
  return {
    entries: listed.map(each => each?.id ?? ''),
    commands: new Map(listed.flatMap(each => (each ? [[each.id, each] as const] : []))),
  };
}
