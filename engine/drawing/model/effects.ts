// Shadows, glows, reflections and 3-D settings. Lengths are points unless a name says EMU, angles are
// degrees, opacities and scales are fractions.
import type { ColorText, Fill, RectAlignment } from './paint.ts';

export interface OuterShadow {
  readonly kind: 'outerShadow';
  readonly color: ColorText;
  readonly opacity: number;
  readonly blurPt: number;
  readonly distPt: number;
  readonly dirDeg: number;
  readonly scaleX: number;
  readonly scaleY: number;
  readonly skewXDeg: number;
  readonly skewYDeg: number;
  readonly alignment: RectAlignment;
  readonly rotateWithShape: boolean;
}

export interface InnerShadow {
  readonly kind: 'innerShadow';
  readonly color: ColorText;
  readonly opacity: number;
  readonly blurPt: number;
  readonly distPt: number;
  readonly dirDeg: number;
}

export interface PresetShadow {
  readonly preset: string;
  readonly color: ColorText;
  readonly opacity: number;
  readonly distEmu: number;
  readonly dirDeg: number;
}

export interface Glow {
  readonly color: ColorText;
  readonly radiusPt: number;
  readonly opacity: number;
}

export interface Reflection {
  readonly blurPt: number;
  readonly startOpacity: number;
  readonly startPosition: number;
  readonly endOpacity: number;
  readonly endPosition: number;
  readonly distancePt: number;
  readonly directionDeg: number;
  readonly fadeDirectionDeg: number;
  readonly scaleX: number;
  readonly scaleY: number;
  readonly skewXDeg: number;
  readonly skewYDeg: number;
  readonly alignment: RectAlignment;
  readonly rotateWithShape: boolean;
}

/** A second fill that is mixed with what the shape shows already. */
export interface FillOverlay {
  readonly blend: 'over' | 'mult' | 'screen' | 'darken' | 'lighten';
  readonly fill: Fill;
}

/** The effects of one shape or one run of text; only those that are there. */
export interface Effects {
  readonly shadow?: OuterShadow;
  readonly innerShadow?: InnerShadow;
  readonly presetShadow?: PresetShadow;
  readonly glow?: Glow;
  readonly reflection?: Reflection;
  readonly softEdgeRadiusPt?: number;
  readonly blurRadiusPt?: number;
  readonly fillOverlay?: FillOverlay;
  /** Raised edges, as they look from the front. */
  readonly bevel?: LitBevel;
  /** How much of what lies behind shows through its surface. */
  readonly seeThrough?: number;
  /** How the object is turned in space, and what lies behind its face. */
  readonly space?: ThreeD;
}

export interface SphereRotation {
  readonly latDeg: number;
  readonly lonDeg: number;
  readonly revDeg: number;
}

export interface Bevel {
  readonly preset: string;
  readonly widthPt: number;
  readonly heightPt: number;
}

export interface LitBevel extends Bevel {
  /** Where the light comes from, clockwise from above; from there without it. */
  readonly lightDeg?: number;
  /** How much lighter edges are that face the light, and how much darker the others; 1 without it. */
  readonly glare?: number;
  readonly gloom?: number;
  /** The color of the light. */
  readonly tint?: ColorText;
}

/** Camera, light and body of a shape in 3-D. */
export interface ThreeD {
  readonly cameraPreset?: string;
  readonly cameraFovDeg?: number;
  readonly cameraZoom?: number;
  readonly cameraRotation?: SphereRotation;
  readonly lightRig?: string;
  readonly lightRigDirection?: string;
  readonly lightRigRotation?: SphereRotation;
  readonly presetMaterial?: string;
  readonly extrusionHeightEmu?: number;
  readonly extrusionColor?: ColorText;
  readonly contourWidthPt?: number;
  readonly contourColor?: ColorText;
  readonly bevelTop?: Bevel;
  readonly bevelBottom?: Bevel;
}
