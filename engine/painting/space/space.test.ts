/*
 * Runs shapes, pictures and letters with spatial effects through the painting functions and checks
 * where the resulting primitives are seen and in what color. Shapes and pictures go in by their
 * own painting functions, letters go straight to `solidText`. The tests share one frame whose
 * middle is (200, 150), and the expected numbers are worked out from that. Bodies and rims come
 * before their face, so results are picked by position.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ThreeD } from '#drawing/model/effects.ts';
import { commandBounds } from '#painting/painter/paths.ts';
import { mapBox, mapPoint, transformAffine } from '#painting/scene/affine.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import { shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import type { PathPrimitive, Primitive } from '#types/scene.ts';
import { solidText } from './solid.ts';

const frame = { x: 100, y: 100, width: 200, height: 100 };
const fill = { type: 'solid', color: '#ff0000' } as const;

/** The corners of each painted path on the page. */
function cornersOf(space: ThreeD, place = frame): (readonly [number, number])[][] {
  const paths = shapePrimitives({ fill, effects: { space } }, place) as readonly PathPrimitive[];
  // Only the first pair of numbers of a command is read, which is enough for straight outlines; a
  // closing command has none and is dropped.
  return paths.map(({ x, y, commands, transform }) =>
    commands.flatMap(([, right, down]) =>
      right === undefined ? [] : [mapPoint(transformAffine(transform), x + right, y + (down as number))],
    ),
  );
}

const rounded = (corners: readonly (readonly [number, number])[]) =>
  corners.slice(0, 4).map(([x, y]) => [Math.round(x), Math.round(y)]);

test('a shape is seen as its camera looks at it', () => {
  // The turn of 45 and 35.26 degrees puts the top left corner, 100 left of the middle and 50 above
  // it, at 200 - 100 * 0.707 = 129 across. Down, the two turns cancel out (40.8 - 40.8), which
  // leaves 150.
  const [isometric] = cornersOf({ cameraPreset: 'isometricRightUp' });
  assert.deepEqual(rounded(isometric!), [
    [129, 150],
    [271, 68],
    [271, 150],
    [129, 232],
  ]);
  // Half as high for someone who looks from 60 degrees above; the shape's own turn comes behind that.
  const cameraRotation = { latDeg: 60, lonDeg: 0, revDeg: 0 };
  const [[left, top], , [right, bottom]] = cornersOf({ cameraRotation })[0]! as [number, number][];
  assert.deepEqual([left, top, right, bottom].map(Math.round), [100, 125, 300, 175]);
  const [far] = cornersOf({ cameraPreset: 'perspectiveRelaxed' });
  const [topLeft, topRight, bottomRight, bottomLeft] = far!;
  assert.ok(topRight![0] - topLeft![0] < bottomRight![0] - bottomLeft![0], 'what is far away is smaller');
});

test('a body shows the sides that look at the viewer, behind its face', () => {
  const body = { extrusionHeightEmu: 254_000, extrusionColor: '#0000ff' };
  const sides = (cameraPreset: string) =>
    cornersOf({ ...body, cameraPreset })
      .slice(0, -1)
      .flat();
  // With neither perspective nor a slanted view the body is hidden behind the face, so `cameraOf`
  // gives nothing and the face is painted alone.
  assert.deepEqual(sides('orthographicFront'), []);
  // 254,000 EMU are 20 points of depth. The diagonal lean is 0.707 shared evenly, 0.5 each way, so
  // the back is seen 10 to the right and 10 up: 300 becomes 310, and 100 becomes 90.
  const seen = sides('obliqueTopRight');
  const box = [Math.min, Math.max].map(most =>
    [0, 1].map(axis => Math.round(most(...seen.map(at => at[axis]!)))),
  );
  assert.deepEqual(box, [
    [100, 90],
    [310, 200],
  ]);
});

test('a contour shows around the face, whether it is turned or not', () => {
  for (const cameraPreset of ['orthographicFront', 'isometricLeftDown']) {
    const space = { cameraPreset, contourWidthPt: 3, contourColor: '#00ff00', presetMaterial: 'flat' };
    const [rim, face] = shapePrimitives({ fill, effects: { space } }, frame) as readonly PathPrimitive[];
    // The rim is stroked at twice its width, 2 * 3 = 6, because the face covers the inner half.
    // The flat material keeps the turned face from being lightened.
    assert.deepEqual([rim!.stroke, rim!.strokeWidth, face!.fill], ['#00ff00', 6, '#ff0000']);
  }
});

test('a face that turns from the viewer shines, unless its material is dull', () => {
  const colorOf = (color: string, space: ThreeD) =>
    (shapePrimitives({ fill: { type: 'solid', color }, effects: { space } }, frame)[0] as PathPrimitive).fill;
  const cameraPreset = 'isometricRightUp';
  // Another program's picture of the same shape has 97, 151, 213.
  assert.equal(colorOf('#4f81bd', { cameraPreset }), '#6496d2');
  // The face looks at the viewer by 0.577, so each channel gains 0.195 * (1 - 0.577) = 0.082, or
  // 21 of 255. Red is full already and stays at 255; the opacity is kept.
  assert.equal(colorOf('rgba(255,0,0,0.5)', { cameraPreset }), 'rgba(255,21,21,0.5)');
  assert.equal(colorOf('#4f81bd', { cameraPreset, presetMaterial: 'matte' }), '#4f81bd');
  assert.equal(colorOf('#4f81bd', { cameraPreset: 'perspectiveFront' }), '#4f81bd');
});

test('raised edges of a picture begin at its line, and recede from a viewer in front of it', () => {
  const bevel = { preset: 'hardEdge', widthPt: 24, heightPt: 12 };
  const picture = { dataUri: 'a', line: { color: '#c8c6bd', widthPt: 10 } };
  const edgesFor = (cameraPreset: string, place: ShapeFrame = frame) => {
    const space = { cameraPreset, cameraFovDeg: 90, bevelTop: bevel };
    const drawn = picturePrimitives({ ...picture, effects: { bevel, space } }, place);
    const edges = drawn.filter(
      (item): item is PathPrimitive => item.kind === 'path' && Boolean(item.gradient),
    );
    const boxes = edges.map(edge => mapBox([1, 0, 0, 1, edge.x, edge.y], commandBounds(edge.commands)!));
    const corner = [Math.min(...boxes.map(({ x }) => x)), Math.min(...boxes.map(({ y }) => y))];
    // The gradient of a level side is as high as that is deep.
    const depth = Math.max(...edges.map(({ height }) => height));
    return { place: [...corner, depth].map(Math.round), clip: drawn[0]!.clip };
  };
  assert.deepEqual(edgesFor('orthographicFront'), { place: [95, 95, 24], clip: undefined });
  // The eye is 111.8 points away, half the diagonal at 90 degrees, and the foot lies 12 deeper, so
  // it shrinks by 111.8 / 123.8 = 0.9. The outer edge, 105 left of the middle, is seen at 200 - 95
  // = 105.
  const receding = edgesFor('perspectiveFront');
  assert.deepEqual(receding.place, [105, 100, 16]);
  assert.equal(Math.round(receding.clip!.width), 190);
  assert.equal(edgesFor('perspectiveFront', { ...frame, rotation: 30 }).clip, undefined);
});

test('text turns about its own middle, and the bodies of its letters are never read', () => {
  const source = { part: 'slide1.xml', address: 'title' };
  const letters: Primitive = {
    kind: 'text',
    x: 100,
    y: 120,
    text: 'Text',
    layoutWidth: 40,
    font: { family: 'Carlito', size: 20, color: '#000000', underline: true, fontFeatureSettings: '"liga" 0' },
    source,
  };
  const look = { cameraRotation: { latDeg: 60, lonDeg: 0, revDeg: 0 }, extrusionHeightEmu: 63_500 };
  const drawn = solidText([letters], frame, look, {});
  // The depth of 5 points is seen as 5 * sin 60 = 4.3, which takes six copies at steps of 0.75,
  // with the face after them.
  assert.ok(drawn.length > 3);
  assert.deepEqual([...new Set(drawn.slice(0, -1).map(item => item.source))], [undefined]);
  // Else they would be as wide as another word.
  assert.ok(drawn.every(item => item.kind === 'text' && item.font.fontFeatureSettings));
  const face = drawn.at(-1)!;
  assert.equal(face.source, source);
  // Turned about the middle of the frame, the baseline would land at 150 - 30 / 2 = 135, outside
  // this range.
  const [, baseline] = mapPoint(transformAffine(face.transform), 100, 120);
  assert.ok(baseline > 110 && baseline < 120, `${baseline}`);
});
