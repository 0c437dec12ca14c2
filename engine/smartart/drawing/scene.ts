// From where somebody looks at a whole diagram: its quick style says that, no drawing does.
import type { XmlNode } from '#core/xml/node.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import type { ThreeD } from '#drawing/model/effects.ts';

/** Nothing for a diagram that lies flat, as nearly all do. */
export function diagramScene(quickStyle: XmlNode | undefined): ThreeD | undefined {
  const scene = readThreeD(quickStyle);
  return scene?.cameraPreset === 'orthographicFront' && !scene.cameraRotation ? undefined : scene;
}
