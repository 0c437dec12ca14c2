// The lights of 3-D scenes and the surfaces on which they fall, for whoever paints edges, faces or bodies.
import type { LitBevel, ThreeD } from '#drawing/model/effects.ts';

/** How far each direction turns the lights, clockwise. */
const turns: Readonly<Record<string, number>> = {
  t: 0,
  tr: 45,
  r: 90,
  br: 135,
  b: 180,
  bl: 225,
  l: 270,
  tl: 315,
};

interface LightRig {
  /** How far its strongest light stands from above, clockwise. */
  readonly key?: number;
  /** How strong that is, and how dark it leaves what turns away from it. */
  readonly glare?: number;
  readonly gloom?: number;
  readonly tint?: string;
}

const rigs: Readonly<Record<string, LightRig>> = {
  // Three lights have the strongest to the left of where all others have theirs.
  threePt: { key: -35 },
  balanced: { glare: 0.9, gloom: 0.7 },
  soft: { glare: 0.6, gloom: 0.5 },
  harsh: { glare: 1.4, gloom: 1.6 },
  flood: { glare: 1.2, gloom: 0.4 },
  contrasting: { glare: 1.2, gloom: 1.8 },
  morning: { glare: 1, gloom: 0.8, tint: '#fff1d6' },
  sunrise: { glare: 1.1, gloom: 1, tint: '#ffe0c2' },
  sunset: { glare: 1.1, gloom: 1.2, tint: '#ffc9a3' },
  chilly: { glare: 0.9, gloom: 0.9, tint: '#dcebff' },
  freezing: { glare: 1.1, gloom: 1.1, tint: '#c2dcff' },
  flat: { glare: 0.4, gloom: 0.2 },
  twoPt: { key: -20, glare: 1.1, gloom: 1.1 },
  glow: { glare: 0.7, gloom: 1.3 },
  brightRoom: { glare: 1.3, gloom: 0.3 },
};

interface Material {
  /** How much it shines where light falls on it, and how dark it gets elsewhere. */
  readonly shine: number;
  readonly gloom: number;
  /** Whether a whole face shines that turns from the viewer. */
  readonly isDull?: true;
  /** How much of what lies behind shows through. */
  readonly seeThrough?: number;
}

const materials: Readonly<Record<string, Material>> = {
  warmMatte: { shine: 1, gloom: 1 },
  matte: { shine: 0.6, gloom: 0.8, isDull: true },
  legacyMatte: { shine: 0.6, gloom: 0.8, isDull: true },
  plastic: { shine: 1.4, gloom: 0.9 },
  legacyPlastic: { shine: 1.4, gloom: 0.9 },
  metal: { shine: 1.7, gloom: 1.6 },
  legacyMetal: { shine: 1.7, gloom: 1.6 },
  softmetal: { shine: 1.3, gloom: 1.4 },
  dkEdge: { shine: 0.5, gloom: 2 },
  softEdge: { shine: 0.8, gloom: 0.5 },
  powder: { shine: 0.8, gloom: 0.6 },
  translucentPowder: { shine: 0.7, gloom: 0.3, seeThrough: 0.5 },
  clear: { shine: 1.6, gloom: 0.2, seeThrough: 0.75 },
  flat: { shine: 0, gloom: 0, isDull: true },
  legacyWireframe: { shine: 0, gloom: 0, isDull: true },
};

export const materialOf = ({ presetMaterial = 'warmMatte' }: ThreeD): Material =>
  materials[presetMaterial] ?? materials.warmMatte!;

/** The light on raised edges. A scene whose lights were turned by hand has no direction beside that. */
export function edgeLight(threeD: ThreeD): Pick<LitBevel, 'lightDeg' | 'glare' | 'gloom' | 'tint'> {
  const { lightRig = 'threePt', lightRigDirection = 't', lightRigRotation } = threeD;
  const { key = 0, glare = 1, gloom = 1, tint } = rigs[lightRig] ?? {};
  const material = materialOf(threeD);
  return {
    lightDeg: key + (lightRigRotation?.revDeg ?? turns[lightRigDirection] ?? 0),
    glare: glare * material.shine,
    gloom: gloom * material.gloom,
    ...(tint && { tint }),
  };
}
