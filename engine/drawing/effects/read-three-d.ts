// Reads the 3-D settings of shape properties or of a text body.
import { attrIfAny, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { percentAttr } from '#drawing/model/attribute-values.ts';
import type { Bevel, SphereRotation, ThreeD } from '#drawing/model/effects.ts';

/** Camera, light and body; nothing when the element has neither a scene nor a body. */
export function readThreeD(properties: XmlNode | undefined, context: ColorContext = {}): ThreeD | undefined {
  const scene = child(properties, 'scene3d');
  const body = child(properties, 'sp3d');
  // An element that holds an empty scene or body passes this check and gives an empty record, not
  // undefined.
  if (scene === undefined && body === undefined) return undefined;
  // The two readers give different keys, so neither can overwrite the other's.
  return { ...readScene(scene), ...readBody(body, context) };
}

/**
 * Without a scene every lookup below comes out undefined and `given` drops it, so the result is an
 * empty record.
 */
function readScene(scene: XmlNode | undefined): ThreeD {
  const camera = child(scene, 'camera');
  const light = child(scene, 'lightRig');
  // Fetched without a fallback so that an unstated angle stays out of the result; a stated 2700000
  // becomes 45 degrees.
  const fov = numberAttr(camera, 'fov');
  return {
    ...given('cameraPreset', attrIfAny(camera, 'prst')),
    ...given('cameraFovDeg', fov === undefined ? undefined : fov / 60_000),
    ...given('cameraZoom', percentAttr(camera, 'zoom')),
    ...given('cameraRotation', readRotation(child(camera, 'rot'))),
    ...given('lightRig', attrIfAny(light, 'rig')),
    ...given('lightRigDirection', attrIfAny(light, 'dir')),
    ...given('lightRigRotation', readRotation(child(light, 'rot'))),
  };
}

/**
 * Units differ within the result: the extrusion height stays in EMU, while the contour width is
 * turned into points, 12700 giving 1.
 */
function readBody(body: XmlNode | undefined, context: ColorContext): ThreeD {
  const contour = numberAttr(body, 'contourW');
  return {
    ...given('presetMaterial', attrIfAny(body, 'prstMaterial')),
    ...given('extrusionHeightEmu', numberAttr(body, 'extrusionH')),
    ...given('extrusionColor', readColor(child(body, 'extrusionClr'), context)),
    ...given('contourWidthPt', contour === undefined ? undefined : contour / 12_700),
    ...given('contourColor', readColor(child(body, 'contourClr'), context)),
    ...given('bevelTop', readBevel(child(body, 'bevelT'))),
    ...given('bevelBottom', readBevel(child(body, 'bevelB'))),
  };
}

/** A bevel is 6 points wide and high and round where the file doesn't say otherwise. */
export function readBevel(bevel: XmlNode | undefined): Bevel | undefined {
  // Only a missing element means no bevel. One without attributes still counts and gets 76200 /
  // 12700 = 6 points each way.
  if (bevel === undefined) return undefined;
  return {
    preset: attrIfAny(bevel, 'prst') ?? 'circle',
    widthPt: numberAttr(bevel, 'w', 76_200) / 12_700,
    heightPt: numberAttr(bevel, 'h', 76_200) / 12_700,
  };
}

/**
 * Angles that a `rot` element leaves out become 0. For lights this matters: `edgeLight` takes
 * `revDeg` before the named direction, so a `rot` without `rev` means 0 and not the direction's
 * turn.
 */
function readRotation(rotation: XmlNode | undefined): SphereRotation | undefined {
  if (rotation === undefined) return undefined;
  const degrees = (name: string) => numberAttr(rotation, name, 0) / 60_000;
  return { latDeg: degrees('lat'), lonDeg: degrees('lon'), revDeg: degrees('rev') };
}

/**
 * Makes a record of one key, or undefined, which adds nothing when spread. Only undefined is
 * dropped, so 0 and empty texts are kept. The cast is needed because a computed key loses its
 * exact type.
 */
function given<Key extends keyof ThreeD>(key: Key, value: ThreeD[Key]): Pick<ThreeD, Key> | undefined {
  return value === undefined ? undefined : ({ [key]: value } as Pick<ThreeD, Key>);
}
