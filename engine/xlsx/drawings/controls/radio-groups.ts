// Option buttons exclude each other: those in one group box, and those outside of all.
import type { Box } from '#types/scene.ts';
import type { FormControl } from './form-control.ts';

/** The option buttons that belong together, in the order of the sheet, for each of them. */
export function radioGroups(
  controls: readonly FormControl[],
): ReadonlyMap<FormControl, readonly FormControl[]> {
  const frames = controls.filter(({ type }) => type === 'GBox');
  const members = new Map<FormControl | undefined, FormControl[]>();
  for (const control of controls) {
    if (control.type !== 'Radio') continue;
    const frame = frames.find(({ box }) => holdsMiddle(box, control.box));
    members.set(frame, [...(members.get(frame) ?? []), control]);
  }
  return new Map([...members.values()].flatMap(group => group.map(each => [each, group])));
}

/** All buttons of a group share one linked cell, which the first of them that names one tells. */
export const groupLink = (group: readonly FormControl[]): string =>
  group.find(({ properties }) => properties.fmlaLink)?.properties.fmlaLink ?? '';

function holdsMiddle(outer: Box, { x, y, width, height }: Box): boolean {
  const [middleX, middleY] = [x + width / 2, y + height / 2];
  return (
    middleX >= outer.x &&
    middleX <= outer.x + outer.width &&
    middleY >= outer.y &&
    middleY <= outer.y + outer.height
  );
}
