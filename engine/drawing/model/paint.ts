// Fills and lines as readers give them and painters take them, whatever kind of document they come from.
//
// A color is a text: `#rrggbb` or `rgba(r,g,b,a)` when it is resolved; `theme:SLOT|lumMod=75000|…` or
// `prst:NAME|…` while it still refers to a theme or to a preset. Modifiers stand in document order with
// their values as stored (thousandths of a percent, 60000ths of a degree).

export type ColorText = string;

/** Insets from the four sides of a box, as fractions of its size; negative values reach beyond it. */
export interface RelativeRect {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface GradientStop {
  /** From 0 to 1. */
  readonly position: number;
  readonly color: ColorText;
}

export type GradientPath = 'circle' | 'rect' | 'shape';

/** The box over which a gradient runs when it isn't the shape's own: fractions of the shape's box. */
export interface GradientSpace {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** Width by height of that box in lengths. */
  readonly aspectRatio: number;
}

export interface PictureTile {
  /** Offsets in EMU. */
  readonly tx: number;
  readonly ty: number;
  /** Scales; 1 is the picture's own size. */
  readonly sx: number;
  readonly sy: number;
  readonly flip: 'none' | 'x' | 'y' | 'xy';
  readonly algn: RectAlignment;
}

export type RectAlignment = 'tl' | 't' | 'tr' | 'l' | 'ctr' | 'r' | 'bl' | 'b' | 'br';

/** What a file does to the colors of a picture before it is shown. */
export interface PictureRecolor {
  /** From 0 to 1. */
  readonly imageOpacity?: number;
  /** The color that is shown as nothing. */
  readonly imageTransparentColor?: ColorText;
  /** The colors between which the picture's lightness runs. */
  readonly imageDuotone?: { readonly color1: ColorText; readonly color2: ColorText };
  readonly imageGrayscale?: true;
  /** Lighter than this becomes white, everything else black. */
  readonly imageBiLevelThreshold?: number;
  /** Each from -1 to 1. */
  readonly imageLuminance?: { readonly brightness: number; readonly contrast: number };
  /** The preset that these come to, as galleries call it. */
  readonly imageRecolor?: string;
}

/** One fill of any kind; only the fields of its `type` are there. */
export interface Fill extends PictureRecolor {
  readonly type: 'none' | 'solid' | 'gradient' | 'pattern' | 'picture';
  /** Of solid fills. */
  readonly color?: ColorText;

  readonly gradientStops?: readonly GradientStop[];
  /** Of linear gradients: degrees, clockwise from the x axis. Absent on path gradients. */
  readonly gradientAngle?: number;
  /** Whether the angle is stretched with the box. */
  readonly gradientAngleScaled?: boolean;
  readonly gradientPath?: GradientPath;
  readonly gradientFillToRect?: RelativeRect;
  readonly gradientTileRect?: RelativeRect;
  readonly gradientRotateWithShape?: boolean;
  /** Of a fill taken over from the enclosing group: the group's box. */
  readonly gradientCoordinateSpace?: GradientSpace;

  readonly patternPreset?: string;
  readonly patternForeground?: ColorText;
  readonly patternBackground?: ColorText;

  /** The picture as base64, or the key of the media table that came with the document. */
  readonly imageData?: string;
  readonly imageContentType?: string;
  /** The relationship that names the picture, while it isn't looked up. */
  readonly imageRelationshipId?: string;
  /** The same picture as a drawing, where the file has it in both forms. */
  readonly svgRelationshipId?: string;
  readonly svgImageData?: string;
  readonly imageTileMode?: 'tile' | 'stretch';
  readonly imageTile?: PictureTile;
  /** The picture's own size in pixels of 1/96 inch, where tiles need it and only its key is at hand. */
  readonly imageSize?: { readonly width: number; readonly height: number };
  readonly imageStretchInsets?: RelativeRect;
  /** What is cut away from the picture before it fills the box. */
  readonly imageCrop?: RelativeRect;
  readonly imageRotateWithShape?: boolean;

  /** `style` when the shape's style gave the fill, not its own properties. */
  readonly source?: 'style';
  /** The index of the theme's fill style, for fills that came from one. */
  readonly themeFillIndex?: number;
}

export interface LineEnd {
  readonly type: 'none' | 'triangle' | 'stealth' | 'diamond' | 'oval' | 'arrow';
  readonly w?: 'sm' | 'med' | 'lg';
  readonly len?: 'sm' | 'med' | 'lg';
}

/** One dash and the gap after it, in multiples of the line's width. */
export interface DashStop {
  readonly dash: number;
  readonly space: number;
}

/** A line around a shape or along a path. `none` means that it was switched off explicitly. */
export interface Outline {
  readonly none?: true;
  readonly color?: ColorText;
  readonly widthPt?: number;
  readonly gradientStops?: readonly GradientStop[];
  readonly gradientAngle?: number;
  readonly pattern?: Fill;
  readonly dashStyle?: string;
  readonly customDash?: readonly DashStop[];
  readonly lineCap?: 'flat' | 'rnd' | 'sq';
  readonly lineJoin?: 'round' | 'bevel' | 'miter';
  /** Thousandths of a percent: 800000 is 8. */
  readonly miterLimit?: number;
  readonly compound?: 'sng' | 'dbl' | 'thickThin' | 'thinThick' | 'tri';
  readonly alignment?: 'ctr' | 'in';
  readonly headEnd?: LineEnd;
  readonly tailEnd?: LineEnd;
  /** The fields that came from the shape's style rather than from its own properties. */
  readonly styleKeys?: readonly string[];
}
