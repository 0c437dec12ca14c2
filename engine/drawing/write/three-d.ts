// Writes how a shape stands in space: its camera and light, and the body behind its face.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first, isBlank } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Bevel, SphereRotation, ThreeD } from '#drawing/model/effects.ts';
import { makeColorElement } from './color.ts';

/** What is to change: a missing field stays as it is, null takes it away. */
export type ThreeDChange = { readonly [Key in keyof ThreeD]?: ThreeD[Key] | null };

const usualCamera = 'orthographicFront';
const usualLight = { rig: 'threePt', dir: 't' } as const;
/**
 * `bevelElement` leaves out values equal to these, so changing one here changes what gets written
 * for existing edges.
 */
const usualBevel = { widthPt: 6, heightPt: 6, preset: 'circle' } as const;

/**
 * From points: 4 becomes 50800, and negative lengths become 0.
 */
const emu = (points: number) => Math.max(0, Math.round(points * 12_700));
/**
 * In 60,000ths of a degree, so 180 becomes 10800000.
 */
const degrees = (angle: number) => Math.round(angle * 60_000);
/** Within one turn. */
const turn = (angle: number) => degrees(((angle % 360) + 360) % 360) % 21_600_000;

/**
 * Decides which half of the writer handles a field. A key missing here counts as one of the body;
 * the type check catches misspelled names, but not forgotten ones.
 */
const sceneFields = [
  'cameraPreset',
  'cameraFovDeg',
  'cameraZoom',
  'cameraRotation',
  'lightRig',
  'lightRigDirection',
  'lightRigRotation',
] as const satisfies readonly (keyof ThreeD)[];

/** `properties` are those of a shape or a text body. A body gets the scene without which nobody would see it. */
export function writeThreeD(properties: LosslessNode, change: ThreeDChange | null): void {
  if (change === null) {
    removeChildren(properties, 'scene3d', 'sp3d');
    return;
  }
  const isSceneField = (key: string) => (sceneFields as readonly string[]).includes(key);
  // A field given as undefined counts as not named; otherwise it could start a write of the body.
  const fields = Object.entries(change).flatMap(([key, value]) => (value === undefined ? [] : [key]));
  // The scene comes first, because the check further down must see whether one is left after the
  // change.
  if (fields.some(isSceneField)) writeScene(properties, change);
  // Also true for an empty list, so a change without values ends here and touches nothing.
  if (fields.every(isSceneField)) return;
  writeBody(properties, change);
  // Looked up anew, since `writeBody` may have added or removed it.
  const body = first(properties, 'sp3d');
  if (first(properties, 'scene3d')) return;
  // An empty body says that there is none, whatever the theme's style gives.
  if (!body) setChild(properties, create('a:sp3d'));
  else if (!isBlank(body)) setChild(properties, create('a:scene3d', {}, [newCamera(), newLight()]));
}

const newCamera = (preset: string = usualCamera) => create('a:camera', { prst: preset });
const newLight = () => create('a:lightRig', usualLight);

function writeScene(properties: LosslessNode, change: ThreeDChange): void {
  const scene = opened(first(properties, 'scene3d') ?? create('a:scene3d'));
  writeCamera(scene, change);
  writeLight(scene, change);
  // Read only after both writers are done, as either may have created or removed its element.
  const [camera, light] = [first(scene, 'camera'), first(scene, 'lightRig')];
  if (!camera && !light) {
    removeChildren(properties, 'scene3d');
    return;
  }
  // A scene has both.
  if (!camera) setChild(scene, newCamera());
  // A shape given only a camera gets the `threePt` light from the top here.
  if (!light) setChild(scene, newLight());
  setChild(properties, scene);
}

function writeCamera(scene: LosslessNode, change: ThreeDChange): void {
  const { cameraPreset, cameraRotation, cameraFovDeg, cameraZoom } = change;
  // A change to the light alone must not create a camera here, or a scene that loses its only
  // light would never count as empty.
  if ([cameraPreset, cameraRotation, cameraFovDeg, cameraZoom].every(value => value === undefined)) return;
  // Taking the preset away removes the whole camera with its rotation, zoom and field of view;
  // other camera fields in the same change are then ignored.
  if (cameraPreset === null) {
    removeChildren(scene, 'camera');
    return;
  }
  // Without a preset the parameter's default applies, so a field of view alone creates a camera
  // from the front.
  const camera = first(scene, 'camera') ?? newCamera(cameraPreset);
  if (cameraPreset) setAttribute(camera, 'prst', cameraPreset);
  // Limited before it is scaled: 200 becomes 180, stored as 10800000.
  writeNumber(camera, 'fov', cameraFovDeg, angle => degrees(Math.min(180, Math.max(0, angle))));
  writeNumber(camera, 'zoom', cameraZoom, share => Math.round(share * 100_000));
  writeRotation(camera, cameraRotation);
  setChild(scene, camera);
}

function writeLight(scene: LosslessNode, change: ThreeDChange): void {
  const { lightRig, lightRigDirection, lightRigRotation } = change;
  if ([lightRig, lightRigDirection, lightRigRotation].every(value => value === undefined)) return;
  // The light goes only when rig and direction are both null, and its rotation goes with it.
  if (lightRig === null && lightRigDirection === null) {
    removeChildren(scene, 'lightRig');
    return;
  }
  const light = first(scene, 'lightRig') ?? newLight();
  if (lightRig) setAttribute(light, 'rig', lightRig);
  if (lightRigDirection) setAttribute(light, 'dir', lightRigDirection);
  writeRotation(light, lightRigRotation);
  setChild(scene, light);
}

function writeRotation(owner: LosslessNode, rotation: SphereRotation | null | undefined): void {
  if (rotation === undefined) return;
  if (rotation === null) removeChildren(owner, 'rot');
  else {
    // All three angles are written, even 0. `turn` wraps before it rounds, so -10 becomes 350; its
    // last remainder catches 359.999999, which would otherwise round up to a full 21600000 instead
    // of 0.
    const { latDeg, lonDeg, revDeg } = rotation;
    setChild(opened(owner), create('a:rot', { lat: turn(latDeg), lon: turn(lonDeg), rev: turn(revDeg) }));
  }
}

function writeNumber(
  owner: LosslessNode,
  name: string,
  value: number | null | undefined,
  stored: (value: number) => number,
): void {
  // Compared with undefined and null rather than tested for truth, so that 0 is still written.
  if (value === undefined) return;
  if (value === null) removeAttribute(owner, name);
  else setAttribute(owner, name, String(stored(value)));
}

function writeBody(properties: LosslessNode, change: ThreeDChange): void {
  const body = opened(first(properties, 'sp3d') ?? create('a:sp3d'));
  // The height is already in EMU and only rounded, while the contour comes in points and is
  // converted.
  writeNumber(body, 'extrusionH', change.extrusionHeightEmu, height => Math.max(0, Math.round(height)));
  writeNumber(body, 'contourW', change.contourWidthPt, emu);
  const { presetMaterial } = change;
  if (presetMaterial === null) removeAttribute(body, 'prstMaterial');
  else if (presetMaterial) setAttribute(body, 'prstMaterial', presetMaterial);
  // Applies the rule of missing, null and given values to the child elements of the body; `make`
  // runs only for a given value.
  const child = <Value>(
    name: string,
    value: Value | null | undefined,
    make: (value: Value) => LosslessNode,
  ) => {
    if (value === null) removeChildren(body, name);
    else if (value !== undefined) setChild(body, make(value));
  };
  const colored = (name: string) => (color: string) => create(name, {}, [makeColorElement(color)]);
  child('bevelT', change.bevelTop, bevel => bevelElement('a:bevelT', bevel));
  child('bevelB', change.bevelBottom, bevel => bevelElement('a:bevelB', bevel));
  child('extrusionClr', change.extrusionColor, colored('a:extrusionClr'));
  child('contourClr', change.contourColor, colored('a:contourClr'));
  // A body left without content is removed here; `writeThreeD` then decides whether an empty one
  // must stand in its place.
  if (isBlank(body)) removeChildren(properties, 'sp3d');
  else setChild(properties, body);
}

/** What the format takes for granted isn't written. */
function bevelElement(name: string, { preset, widthPt, heightPt }: Bevel): LosslessNode {
  // Spreading `false` adds no attribute, so a circle of 6 by 6 pt gives a bare element.
  return create(name, {
    ...(widthPt !== usualBevel.widthPt && { w: emu(widthPt) }),
    ...(heightPt !== usualBevel.heightPt && { h: emu(heightPt) }),
    ...(preset !== usualBevel.preset && { prst: preset }),
  });
}
