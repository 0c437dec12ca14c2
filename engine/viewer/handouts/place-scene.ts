// Puts a whole page into a box of another one.
import { intersectBox } from '#painting/scene/affine.ts';
import { placedOnPage } from '#painting/scene/place-primitive.ts';
import type { Box, Primitive, Scene } from '#types/scene.ts';

/** The largest box of the page's form in the middle of `room`. */
export function fittedBox({ width, height }: Pick<Scene, 'width' | 'height'>, room: Box): Box {
  const scale = Math.min(room.width / width, room.height / height);
  const [across, down] = [width * scale, height * scale];
  return {
    x: room.x + (room.width - across) / 2,
    y: room.y + (room.height - down) / 2,
    width: across,
    height: down,
  };
}

/** The page's primitives at their places within the box, with nothing beyond its edge. */
export const sceneWithin = (scene: Scene, box: Box): Primitive[] =>
  scene.primitives.map(item => placed(item, box.width / scene.width, box));

/** The same with a thin frame around them. */
export function placeScene(scene: Scene, box: Box): Primitive[] {
  const frame: Primitive = { kind: 'rect', ...box, stroke: '#000000', strokeWidth: 0.5 };
  return [...sceneWithin(scene, box), frame];
}

function placed({ source: _, ...item }: Primitive, scale: number, box: Box): Primitive {
  const own = placedOnPage(item as Primitive, scale, box.x, box.y);
  return { ...own, clip: intersectBox(own.clip, box) };
}
