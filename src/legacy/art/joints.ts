// Which objects the connectors of a drawing join: the lines follow when these are moved.
import { tried, u32 } from '#legacy/shared/bytes.ts';
import { ART, type ArtRecord, inside } from './records.ts';

/** One end of a connector. */
export interface ArtJoint {
  /** The number of the object that it is joined to. */
  readonly shape: number;
  /** Which of the object's places for connectors. */
  readonly site: number;
}

export interface ArtJoints {
  readonly start?: ArtJoint;
  readonly end?: ArtJoint;
}

/** By the number of the connector, from what the drawing's record holds. */
export function readJoints(drawing: readonly ArtRecord[]): ReadonlyMap<number, ArtJoints> {
  const rules = inside(drawing, ART.rules).filter(({ type }) => type === ART.connectorRule);
  return new Map(rules.flatMap(({ body }) => tried(() => [jointsOf(body)]) ?? []));
}

function jointsOf(rule: Uint8Array): readonly [number, ArtJoints] {
  const [start, end, connector, startSite, endSite] = [4, 8, 12, 16, 20].map(at => u32(rule, at)) as [
    number,
    number,
    number,
    number,
    number,
  ];
  return [
    connector,
    {
      ...(start !== 0 && { start: { shape: start, site: startSite } }),
      ...(end !== 0 && { end: { shape: end, site: endSite } }),
    },
  ];
}
