// A laid-out page as every painter takes it: a size and a list of primitives, back to front.
// Scenes are plain data, so they can be sent to a worker, written to a file and compared.
// Coordinates are scene units from the page's top left corner with y growing downwards; colors are CSS
// color texts; angles are degrees, clockwise.

export interface Scene {
  readonly width: number;
  readonly height: number;
  /** `pt` on printed pages. */
  readonly units?: string;
  readonly primitives: readonly Primitive[];
  readonly diagnostics: readonly Diagnostic[];
  readonly label?: string;
  readonly paragraphAnchors?: readonly ParagraphAnchor[];
  /** `false` asks for text without font hinting. */
  readonly fontHinting?: boolean;
  readonly textGamma?: number;
  readonly glyphOutlines?: boolean;
  /** Device pixels by which every filled glyph is widened. */
  readonly textDilation?: number;
}

export interface Diagnostic {
  readonly code: string;
  readonly message: string;
  readonly source?: SceneSource;
}

export interface ParagraphAnchor {
  readonly source: SceneSource;
  readonly x: number;
  readonly y: number;
  readonly height: number;
}

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** The object of the document that a primitive shows. */
export interface SceneSource {
  readonly part: string;
  /** A paragraph, a cell reference or a drawing within the part. */
  readonly address?: string;
  /** `<part>#drawing:<id>`. */
  readonly objectId?: string;
  /** Of a chart: which of its elements, such as `series:0/point:3` (`#charts/model/places.ts`). */
  readonly element?: string;
}

/** Applied as a translation to (x, y), then the rotation, the skew and the scale. */
export interface Transform {
  readonly x: number;
  readonly y: number;
  readonly rotation: number;
  /** How far lower points lie to the right, beside how much lower they are. */
  readonly skew?: number;
  readonly scaleX?: number;
  readonly scaleY?: number;
}

/** A map in canvas order: [a, b, c, d, e, f]. */
export type Matrix = readonly [number, number, number, number, number, number];

/** Primitives that are turned into pixels together; its members share the record itself. */
export interface RasterGroup extends Box {
  readonly [field: string]: unknown;
  /** What lies over its pictures shows only where these have pixels. */
  readonly keepsToPictures?: true;
}

interface Common {
  /** Absent on decoration, which is never hit, tagged or linked. */
  readonly source?: SceneSource;
  /** In page coordinates, also where the primitive has a transform. */
  readonly clip?: Box;
  readonly transform?: Transform;
  readonly rasterGroup?: RasterGroup;
}

export type Primitive = TextPrimitive | RectPrimitive | LinePrimitive | PathPrimitive | ImagePrimitive;

export interface SceneFont {
  readonly family: string;
  readonly alternativeFamily?: string;
  readonly fallbackFamilies?: readonly string[];
  /** The em size in scene units. */
  readonly size: number;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly color: string;
  readonly underline?: boolean | string;
  readonly underlineColor?: string;
  readonly strike?: boolean;
  readonly doubleStrike?: boolean;
  readonly letterSpacing?: number;
  readonly kerning?: boolean;
  readonly scaleX?: number;
  readonly fontFeatureSettings?: string;
  readonly legacyEffect?: 'emboss' | 'imprint';
  readonly legacyShadow?: boolean;
  readonly hollow?: boolean;
  readonly noFill?: boolean;
  readonly textOutline?: TextOutline;
  readonly gradientFill?: GradientPaint;
  readonly patternFill?: PatternPaint;
  readonly shadow?: TextShadow;
  readonly reflection?: TextReflection;
  readonly glow?: { readonly radius: number; readonly color: string; readonly opacity: number };
}

export interface TextOutline {
  readonly width: number;
  readonly color?: string;
  readonly gradient?: GradientPaint;
  readonly dash?: readonly number[];
  readonly lineCap?: 'butt' | 'round' | 'square';
  readonly lineJoin?: 'miter' | 'round' | 'bevel';
}

/** A gradient over the painted object's own box; stops run from 0 to 1. */
export interface GradientPaint {
  readonly kind: 'linear' | 'radial' | 'path';
  readonly stops: readonly { readonly position: number; readonly color: string }[];
  /** Of linear gradients, in degrees. */
  readonly angle?: number;
  /** Whether the angle turns with the box's proportions. */
  readonly scaled?: boolean;
  readonly path?: 'circle' | 'rect' | 'shape';
  /** The box over which the colors run, in fractions of the object's own; without it they run over that. */
  readonly space?: Box;
  /** Of path gradients: how far the colors spread, in fractions of the same box; without it, over all of it. */
  readonly reach?: Box;
  /** Of path gradients: the box, in fractions from each side, from which the colors spread. */
  readonly focus?: {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  };
  /** Of path gradients: by how many degrees the object was turned without them. */
  readonly upright?: number;
}

export interface TextShadow {
  readonly kind: 'inner' | 'outer';
  readonly color: string;
  readonly opacity: number;
  readonly distance: number;
  readonly blurRadius: number;
  readonly direction: number;
  readonly scaleX: number;
  readonly scaleY: number;
  readonly skewX: number;
  readonly skewY: number;
  readonly alignment?: string;
}

export interface TextReflection {
  readonly blurRadius: number;
  readonly distance: number;
  readonly direction: number;
  readonly fadeDirection: number;
  readonly startOpacity: number;
  readonly startPosition: number;
  readonly endOpacity: number;
  readonly endPosition: number;
  readonly scaleX: number;
  readonly scaleY: number;
  readonly skewX: number;
  readonly skewY: number;
  readonly alignment?: string;
  readonly anchor?: 'baseline';
}

/** A mirrored copy's map and fade; consecutive primitives that share the record paint as one reflection. */
export interface ReflectionPaint {
  readonly matrix: Matrix;
  readonly startOpacity: number;
  readonly startPosition: number;
  readonly endOpacity: number;
  readonly endPosition: number;
  readonly blur?: number;
}

export interface TextPrimitive extends Common {
  readonly kind: 'text';
  readonly x: number;
  /** The baseline. */
  readonly y: number;
  readonly text: string;
  readonly font: SceneFont;
  /** Left edges relative to `x`: one for each code unit when as long as the text, else for each grapheme. */
  readonly glyphX?: readonly number[];
  readonly direction?: 'ltr' | 'rtl';
  readonly fillSpan?: { readonly offset: number; readonly width: number };
  /** Only this part of the letters shows, in shares of their width: bent ones are put together from several. */
  readonly slice?: { readonly from: number; readonly to: number };
  /** The width that layout gave the piece; a face that measures it otherwise is stretched to it. */
  readonly layoutWidth?: number;
  readonly block?: { readonly text: string; readonly role?: string };
  readonly textLayerBox?: { readonly box: Box; readonly within: Box };
  readonly fieldShade?: {
    readonly field: string;
    readonly top: number;
    readonly width: number;
    readonly height: number;
  };
  readonly shapeReflection?: {
    readonly reflection: ReflectionPaint;
    readonly matrix: Matrix;
    readonly clip?: Box;
  };
  readonly hyperlink?: PrintedLink;
  readonly hyperlinkWidth?: number;
}

/** An address, or a place within the document. */
export interface PrintedLink {
  readonly uri?: string;
  readonly anchor?: string;
}

export interface RectPrimitive extends Common, Box {
  readonly kind: 'rect';
  /** The whole box can be clicked in a PDF. */
  readonly hyperlink?: PrintedLink;
  readonly fill?: string;
  readonly stroke?: string;
  readonly strokeWidth?: number;
  readonly dash?: readonly number[];
  readonly pattern?: PatternPaint;
  readonly printAfterRules?: boolean;
  readonly deviceHairline?: boolean;
}

export interface LinePrimitive extends Common {
  readonly kind: 'line';
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
  readonly color: string;
  readonly width: number;
  readonly dash?: readonly number[];
  readonly dashOffset?: number;
  readonly snapToPixels?: boolean;
  readonly deviceHairline?: boolean;
  readonly fillDashes?: boolean;
}

/** Coordinates are relative to the owner's origin. */
export type PathCommand =
  | readonly ['M' | 'L', number, number]
  | readonly ['C', number, number, number, number, number, number]
  | readonly ['Q', number, number, number, number]
  | readonly ['Z'];

export interface PatternPaint {
  readonly preset: string;
  readonly foreground: string;
  readonly background: string;
  readonly drawingML?: boolean;
  readonly origin?: { readonly x: number; readonly y: number };
  readonly cell?: number;
  readonly tile?:
    | { readonly mask: readonly string[] }
    | { readonly size: number; readonly direction: 'up' | 'down'; readonly width: number };
}

export interface PathPrimitive extends Common, Box {
  readonly kind: 'path';
  readonly commands: readonly PathCommand[];
  readonly fill?: string;
  readonly gradient?: GradientPaint;
  readonly pattern?: PatternPaint;
  /** How fill and line are mixed with what lies beneath; without it, they cover that. `lighter` adds both up. */
  readonly blend?: 'multiply' | 'screen' | 'darken' | 'lighten' | 'lighter';
  readonly stroke?: string;
  /** Runs over the path's box; `stroke` stands in where only one color can be drawn. */
  readonly strokeGradient?: GradientPaint;
  readonly strokeWidth?: number;
  /** The line of a closed path lies wholly within it. */
  readonly strokeInside?: boolean;
  /** On screens and pictures the line never gets too thin to be seen. */
  readonly deviceHairline?: boolean;
  readonly lineCap?: 'butt' | 'round' | 'square';
  readonly lineJoin?: 'miter' | 'round' | 'bevel';
  readonly miterLimit?: number;
  readonly dash?: readonly number[];
  readonly dashOffset?: number;
  readonly snapToPixels?: boolean;
  readonly blur?: number;
  readonly softEdge?: number;
  readonly innerShadow?: {
    readonly color: string;
    readonly blur: number;
    readonly dx: number;
    readonly dy: number;
    readonly padding: number;
  };
  readonly reflection?: ReflectionPaint;
  readonly barSnap?: { readonly dx: number; readonly dy: number };
}

export interface ImagePrimitive extends Common, Box {
  readonly kind: 'image';
  readonly dataUri: string;
  readonly opacity?: number;
  readonly filters?: {
    readonly grayscale?: boolean;
    /** From 0 to 1: lighter pixels become white, the others black. */
    readonly biLevelThreshold?: number;
    /** Shown as nothing. */
    readonly transparentColor?: string;
    readonly luminance?: { readonly brightness: number; readonly contrast: number };
    readonly duotone?: { readonly color1: string; readonly color2: string };
  };
  /** Not the picture but the shadow that it throws, or the glow around it: its own form in one color, out of focus. */
  readonly cast?: {
    readonly color: string;
    readonly blur: number;
    /** How far it reaches beyond the picture. */
    readonly grown?: number;
  };
  /** Not the picture but the shadow that falls into it from the edges of what it shows. */
  readonly innerShadow?: PathPrimitive['innerShadow'];
  readonly softEdge?: number;
  readonly shapeSoftEdge?: number;
  /** The picture shows only where these letters are; they are in its own coordinates. */
  readonly letters?: TextPrimitive;
  readonly clipPath?: {
    readonly x: number;
    readonly y: number;
    readonly commands: readonly PathCommand[];
    readonly box?: Box;
  };
  readonly shape?: readonly PathCommand[];
  readonly tile?: Box & { readonly flipX: boolean; readonly flipY: boolean };
  /** The clip was turned by that about a point, and the picture wasn't. */
  readonly upright?: { readonly degrees: number; readonly x: number; readonly y: number };
  readonly shapeFrame?: {
    readonly x: number;
    readonly y: number;
    readonly transform?: Transform;
    readonly matrix: Matrix;
  };
  readonly reflection?: ReflectionPaint;
}
