/*
 * Checks the writer of cameras, lights and bodies by comparing whole serialized properties. Each
 * case parses its own element, which `writeThreeD` changes in place, so no case depends on
 * another. Comparing the full text also proves the position of new elements and that neighbors
 * stay untouched.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { type ThreeDChange, writeThreeD } from './three-d.ts';

/**
 * The light and the camera that the writer fills in by itself; both must match its defaults
 * exactly.
 */
const light = '<a:lightRig rig="threePt" dir="t"/>';
const front = '<a:camera prst="orthographicFront"/>';
/**
 * These stand before the scene, so a new `scene3d` has to find its place after them.
 */
const flat = '<a:xfrm/><a:prstGeom prst="rect"/>';

test('a shape in space always has what it is seen by', () => {
  // The numbers follow from the units: 4 pt × 12,700 = 50800 for the width of the edge, while its
  // height of 6 pt is the default and left out. A turn of -10° becomes 350° × 60,000 = 21000000,
  // 370° becomes 10° or 600000, and a field of view of 200° is cut to 180° or 10800000.
  const cases: readonly (readonly [
    name: string,
    before: string,
    change: ThreeDChange | null,
    after: string,
  ])[] = [
    [
      'a camera brings its light',
      flat,
      { cameraPreset: 'isometricTopUp' },
      `${flat}<a:scene3d><a:camera prst="isometricTopUp"/>${light}</a:scene3d>`,
    ],
    [
      'an edge brings a scene, and says only what is unusual',
      `${flat}<a:extLst/>`,
      { bevelTop: { preset: 'angle', widthPt: 4, heightPt: 6 } },
      `${flat}<a:scene3d>${front}${light}</a:scene3d><a:sp3d><a:bevelT w="50800" prst="angle"/></a:sp3d><a:extLst/>`,
    ],
    [
      'without its camera it is seen from the front',
      `${flat}<a:scene3d><a:camera prst="perspectiveLeft"/><a:lightRig rig="soft" dir="b"/></a:scene3d>`,
      { cameraPreset: null },
      `${flat}<a:scene3d>${front}<a:lightRig rig="soft" dir="b"/></a:scene3d>`,
    ],
    [
      'without camera and light there is no scene',
      `${flat}<a:scene3d>${front}${light}</a:scene3d>`,
      { cameraPreset: null, lightRig: null, lightRigDirection: null },
      flat,
    ],
    [
      'turns stay within one turn, and fields of view within half of one',
      flat,
      { cameraFovDeg: 200, cameraRotation: { latDeg: -10, lonDeg: 370, revDeg: 0 } },
      `${flat}<a:scene3d><a:camera prst="orthographicFront" fov="10800000"><a:rot lat="21000000" lon="600000" rev="0"/></a:camera>${light}</a:scene3d>`,
    ],
    [
      'what isn’t named stays',
      `${flat}<a:scene3d>${front}${light}</a:scene3d><a:sp3d extrusionH="5" prstMaterial="metal"><a:bevelB/></a:sp3d>`,
      { extrusionHeightEmu: null, contourWidthPt: 1, contourColor: '#FF0000' },
      `${flat}<a:scene3d>${front}${light}</a:scene3d><a:sp3d prstMaterial="metal" contourW="12700"><a:bevelB/><a:contourClr><a:srgbClr val="FF0000"/></a:contourClr></a:sp3d>`,
    ],
    ['flat again', `${flat}<a:scene3d/><a:sp3d/>`, null, flat],
  ];
  for (const [name, before, change, after] of cases) {
    // The wrapper stands for the properties of a shape; `null` as the change takes away scene and
    // body together.
    const properties = parseElement(`<p:spPr>${before}</p:spPr>`);
    writeThreeD(properties, change);
    assert.equal(serialize(properties), `<p:spPr>${after}</p:spPr>`, name);
  }
});
