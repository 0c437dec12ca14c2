// One shape or picture of a group changes its frame or goes; the groups around it fit themselves to what they hold.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Drawing } from '#docx/edit/objects/find-drawing.ts';
import { emu } from '#docx/edit/objects/namespaces.ts';
import { moveBy } from '#docx/edit/objects/place/positions.ts';
import { groupExtent } from '#docx/edit/objects/room/turn-reserve.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';
import { setVmlStyle, vmlPoints } from '#docx/edit/objects/vml-style.ts';
import { shiftInGroups, shiftOutOfGroup, type Turn } from '#docx/read/drawings/placement/group-turns.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import { type GroupLevel, type GroupMember, levelMembers, scaleOf, transformOf } from './members.ts';

/** How the groups around a member are turned, the innermost first. */
export const turnsOf = (levels: readonly GroupLevel[]): readonly Turn[] =>
  levels.map(({ group }) => turnIn(transformOf(group)));

export function turnIn(transform: LosslessNode | undefined): Turn {
  // Both spellings of a true flag count; a missing flag or transform means not mirrored.
  const flag = (name: string) => /^(?:1|true)$/.test(attribute(transform, name) ?? '');
  // Turns are stored in 60000ths of a degree, so 1800000 is 30.
  return { rotation: numberOf(transform, 'rot') / 60000, flipH: flag('flipH'), flipV: flag('flipV') };
}

/** In points. */
export interface MemberSize {
  readonly width: number;
  readonly height: number;
}

/** The member's upper left corner stays. */
export function setMemberSize(drawing: Drawing, member: GroupMember, { width, height }: MemberSize): void {
  // The size is stored in the units of the innermost group. With a scale of 2, 72 points are
  // 914400 EMU and are written as 457200. Sizes under one point become one, so that a member can't
  // vanish or turn inside out.
  const scale = scaleOf(member.levels);
  const size = { cx: emu(Math.max(1, width)) / scale.x, cy: emu(Math.max(1, height)) / scale.y };
  setNumbers(first(transformOf(member.node), 'ext'), size);
  // The member may now reach beyond its group or leave room in it, so the groups are fitted after
  // the new size is stored.
  refitGroups(drawing, member.levels);
}

/** Points on the page, whichever way the groups are turned. */
export function moveMember(drawing: Drawing, member: GroupMember, dx: number, dy: number): void {
  const scale = scaleOf(member.levels);
  const offset = first(transformOf(member.node), 'off');
  // The shift is first brought into the directions of the innermost group, undoing the turns and
  // mirrors around it, and only then divided by the scale.
  const [x, y] = shiftInGroups(turnsOf(member.levels), emu(dx), emu(dy));
  setNumbers(offset, { x: numberOf(offset, 'x') + x / scale.x, y: numberOf(offset, 'y') + y / scale.y });
  refitGroups(drawing, member.levels);
}

/** Answers whether the group has nothing left to show. */
export function deleteMember(drawing: Drawing, { node, vml, levels }: GroupMember): boolean {
  // Removes the member from both versions of its group. A group left empty is deleted from the
  // next one outwards in the same way, and true comes back only when the outermost is empty, so
  // the caller has to remove the drawing itself.
  const [own, ...outer] = levels;
  remove(own!.group, node);
  if (own!.vml && vml) remove(own!.vml, vml);
  if (levelMembers(own!).length > 0) {
    refitGroups(drawing, levels);
    return false;
  }
  return outer.length === 0 || deleteMember(drawing, { node: own!.group, vml: own!.vml, levels: outer });
}

interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** What a member covers in its group's units, turned as it is. */
function childBounds({ node }: { readonly node: LosslessNode }): Bounds | undefined {
  // The frame is stored unturned, so the bounds are worked out around its middle. A frame of 100
  // by 20 turned by 90 degrees reaches 10 to each side and 50 up and down. Mirroring leaves the
  // bounds as they are.
  const transform = transformOf(node);
  const [offset, extent] = [first(transform, 'off'), first(transform, 'ext')];
  // A member without a size is left out of the box instead of counting as a point at the corner.
  if (!extent) return undefined;
  const [width, height] = [numberOf(extent, 'cx'), numberOf(extent, 'cy')];
  const [x, y] = [numberOf(offset, 'x') + width / 2, numberOf(offset, 'y') + height / 2];
  const angle = (numberOf(transform, 'rot') / 60000 / 180) * Math.PI;
  // Absolute values make the formula hold for any angle, also beyond 90 degrees.
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const [across, down] = [(width * cos + height * sin) / 2, (width * sin + height * cos) / 2];
  return { left: x - across, top: y - down, right: x + across, bottom: y + down };
}

/** What all of them cover together. */
export function boxAround(members: readonly { readonly node: LosslessNode }[]): Box | undefined {
  const bounds = members.flatMap(member => childBounds(member) ?? []);
  // Without this the minimum and maximum of no numbers would be infinite.
  if (bounds.length === 0) return undefined;
  const x = Math.min(...bounds.map(each => each.left));
  const y = Math.min(...bounds.map(each => each.top));
  const width = Math.max(...bounds.map(each => each.right)) - x;
  const height = Math.max(...bounds.map(each => each.bottom)) - y;
  return { x, y, width, height };
}

/** From the innermost group outwards, each one becomes as large as its members; the outermost takes the drawing along. */
export function refitGroups(drawing: Drawing, levels: readonly GroupLevel[]): void {
  // The order matters: an outer group measures the frames of the inner ones, which have to be
  // fitted by then.
  for (const [depth, level] of levels.entries()) {
    const transform = transformOf(level.group);
    const before = frameOf(transform);
    const moved = fitLevel(level, transform);
    if (!moved || !transform) continue;
    // An inner group keeps its new place, as that counts in the units of the group around it.
    if (depth < levels.length - 1) continue;
    // The drawing's own frame has taken over what the group moved and grew by.
    const after = frameOf(transform);
    // The outermost group goes back to its old offset and the difference is handed to the
    // drawing's position below; kept in both, the shift would count twice.
    setNumbers(first(transform, 'off'), { x: before.x, y: before.y });
    setNumbers(first(drawing.position, 'extent'), { cx: after.width, cy: after.height });
    setNumbers(first(drawing.position, 'effectExtent'), groupExtent(drawing.position, level.group));
    setVmlStyle(level.vml, {
      width: vmlPoints(after.width / emuPerPoint),
      height: vmlPoints(after.height / emuPerPoint),
    });
    moveBy(
      { ...drawing, vml: level.vml },
      (after.x - before.x) / emuPerPoint,
      (after.y - before.y) / emuPerPoint,
    );
  }
}

const frameOf = (transform: LosslessNode | undefined) => ({
  x: numberOf(first(transform, 'off'), 'x'),
  y: numberOf(first(transform, 'off'), 'y'),
  width: numberOf(first(transform, 'ext'), 'cx'),
  height: numberOf(first(transform, 'ext'), 'cy'),
});

/** Answers whether the group has a frame that could be fitted. */
function fitLevel(level: GroupLevel, transform: LosslessNode | undefined): boolean {
  // Has to run after the member's change is stored and before the inner frame is rewritten, since
  // the scale comes from the old one.
  const box = boxAround(levelMembers(level));
  const [origin, inner] = [first(transform, 'chOff'), first(transform, 'chExt')];
  if (!box || !origin || !inner) return false;
  const { x: left, y: top, width, height } = box;
  const old = frameOf(transform);
  const [oldWidth, oldHeight] = [numberOf(inner, 'cx'), numberOf(inner, 'cy')];
  // How many outer units one inner unit takes: a width of 200 around an inner width of 100 gives
  // 2. An inner size of zero counts as the outer one, which gives 1.
  const scale = { x: old.width / (oldWidth || old.width), y: old.height / (oldHeight || old.height) };
  // The middle of what the group holds stays where it is seen, also when the group is turned.
  const across = (left + width / 2 - numberOf(origin, 'x') - oldWidth / 2) * scale.x;
  const down = (top + height / 2 - numberOf(origin, 'y') - oldHeight / 2) * scale.y;
  // The distance between the old and the new middle is measured along the group's own sides, so it
  // has to be turned and mirrored as the group is.
  const [dx, dy] = shiftOutOfGroup(turnIn(transform), across, down);
  const [newWidth, newHeight] = [width * scale.x, height * scale.y];
  // With a scale of 1, a group from 0 to 100 whose members now reach from 20 to 80 keeps its
  // middle at 50; its width becomes 60 and its offset 50 - 30 = 20.
  setNumbers(first(transform, 'off'), {
    x: old.x + old.width / 2 + dx - newWidth / 2,
    y: old.y + old.height / 2 + dy - newHeight / 2,
  });
  setNumbers(first(transform, 'ext'), { cx: newWidth, cy: newHeight });
  // Comes before the inner extent is overwritten, because the older group's units are worked out
  // from its old value.
  fitVml(level, transform!, { x: left, y: top, width, height });
  setNumbers(origin, { x: left, y: top });
  setNumbers(inner, { cx: width, cy: height });
  return true;
}

const pairOf = (vml: LosslessNode, name: string, usual: readonly [number, number]): [number, number] => {
  const [x, y] = (attribute(vml, name) ?? '').split(',').map(Number);
  // A part that is missing, zero or no number takes the usual value.
  return [x || usual[0], y || usual[1]];
};

/** The older group counts in units of its own, which keep their size. */
function fitVml(
  level: GroupLevel,
  transform: LosslessNode,
  inner: { readonly x: number; readonly y: number; readonly width: number; readonly height: number },
): void {
  const { vml } = level;
  if (!vml) return;
  const [oldInner] = [first(transform, 'chExt')];
  const [width, height] = pairOf(vml, 'coordsize', [1000, 1000]);
  // VML units for each inner unit. A coordsize of 1000 for an inner width of 2000 gives 0.5, so a
  // new inner width of 1200 is written as 600.
  const unit = {
    x: width / (numberOf(oldInner, 'cx') || width),
    y: height / (numberOf(oldInner, 'cy') || height),
  };
  const whole = (...numbers: readonly number[]) => numbers.map(Math.round).join(',');
  setAttribute(vml, 'coordorigin', whole(inner.x * unit.x, inner.y * unit.y));
  setAttribute(vml, 'coordsize', whole(inner.width * unit.x, inner.height * unit.y));
  // All members are written again, not just the changed one, which keeps the two versions in step.
  for (const member of levelMembers(level)) placeVmlMember(member, unit);
}

function placeVmlMember(
  { node, vml }: ReturnType<typeof levelMembers>[number],
  unit: { readonly x: number; readonly y: number },
): void {
  const { x, y, width, height } = frameOf(transformOf(node));
  // Plain numbers without pt, since inside a group the style counts in the group's coordinate
  // units.
  setVmlStyle(vml, {
    left: String(Math.round(x * unit.x)),
    top: String(Math.round(y * unit.y)),
    width: String(Math.round(width * unit.x)),
    height: String(Math.round(height * unit.y)),
  });
}
