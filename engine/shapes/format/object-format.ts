// How a drawn object looks: the record that slides, Word pages and worksheets answer alike, and the change of it that
// all three take.
//
// Colors, lengths and angles are written as `#drawing/model` has them. Where an object states nothing itself, the record
// tells what it has from the theme's style.
import type { Effects, ThreeD } from '#drawing/model/effects.ts';
import type { Fill, Outline, PictureRecolor, PictureTile, RelativeRect } from '#drawing/model/paint.ts';
import type { OutlineChange } from '#drawing/write/outline.ts';
import type { ThreeDChange } from '#drawing/write/three-d.ts';
import type { PictureRoom } from './picture-room.ts';
import type { ShapeStyleRefs } from './style-refs.ts';

/** A fill as a change brings it: beside a drawing (SVG) may lie the picture that stands for it. */
export interface FillWithPicture extends Fill {
  readonly imageFallbackData?: string;
  /** `cover` crops a picture of known size so that it isn't distorted. */
  readonly imageFit?: 'cover' | 'stretch';
}

/** How text lies in its shape. */
export interface TextBodyFormat {
  readonly verticalAlign?: 'top' | 'middle' | 'bottom';
  readonly anchorCtr?: boolean;
  readonly marginLeftPt?: number;
  readonly marginTopPt?: number;
  readonly marginRightPt?: number;
  readonly marginBottomPt?: number;
  readonly wordWrap?: boolean;
  readonly autoSize?: 'NONE' | 'SHAPE_TO_FIT_TEXT' | 'TEXT_TO_FIT_SHAPE' | 'FONT_ONLY';
  /** Fractions. */
  readonly autoFitFontScale?: number;
  readonly autoFitLineSpacingReduction?: number;
  /** `horz`, `vert`, `vert270`, `eaVert`, `mongolianVert`, `wordArtVert` … */
  readonly textDirection?: string;
  readonly textRotation?: number;
  readonly textUpright?: boolean;
  readonly textVerticalOverflow?: 'clip' | 'ellipsis' | 'overflow';
  readonly textHorizontalOverflow?: 'clip' | 'overflow';
  readonly textColumnCount?: number;
  readonly textColumnGapPt?: number;
  readonly textColumnsRtl?: boolean;
  readonly prstTxWarp?: {
    readonly preset?: string;
    readonly adjustments?: Readonly<Record<string, number>> | null;
  };
  readonly flatText?: boolean;
}

/** What an object is called, and what it forbids. */
export interface ObjectIdentity {
  readonly name?: string;
  readonly altText?: string;
  readonly altTextTitle?: string;
  /** Screen readers pass over it. */
  readonly decorative?: boolean;
  readonly hidden?: boolean;
  readonly locked?: boolean;
  readonly aspectRatioLocked?: boolean;
}

/** Fill, line, effects and form. */
export interface ShapeLook
  extends Pick<
      Effects,
      'shadow' | 'innerShadow' | 'presetShadow' | 'glow' | 'reflection' | 'softEdgeRadiusPt'
    >,
    PictureRecolor {
  /** The preset geometry, such as `roundRect`. */
  readonly autoShapeType?: string;
  /** The preset's adjust values that differ from its usual ones, by guide name. */
  readonly shapeAdjustments?: Readonly<Record<string, number>>;
  /** Paths of its own, in a box of 1 by 1. */
  readonly geometryPaths?: readonly string[];
  readonly fill?: FillWithPicture;
  readonly outline?: Outline;
  /** How it stands in space, and the body behind its face. */
  readonly threeD?: ThreeD;
  /** The same for its letters, which are bodies of their own then. */
  readonly textThreeD?: ThreeD;
  /** What is cut away from its picture. */
  readonly imageCrop?: RelativeRect;
  /** What a picture has that took the place of a larger one. */
  readonly pictureRoom?: PictureRoom;
}

/** Size and turn. Each document keeps them in a way of its own, so `writeFormat` leaves them to it. */
export interface SizeAndTurn {
  /** Before it is turned. */
  readonly widthPt?: number;
  readonly heightPt?: number;
  /** Degrees, clockwise. */
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/** All that can be told of an object's look; a field that isn't there doesn't apply or isn't stated. */
export interface ObjectFormat extends ObjectIdentity, ShapeLook, TextBodyFormat, SizeAndTurn {}

/** Values that an object always has, so that there is nothing to go back to. */
type Lasting = 'name' | 'decorative' | 'hidden' | 'locked' | 'autoShapeType' | keyof SizeAndTurn;

/** What is to change: a missing field stays as it is, null goes back to what the object inherits. */
export type FormatChange = Pick<ObjectFormat, Lasting> & {
  readonly [Key in Exclude<keyof ObjectFormat, Lasting | 'outline' | 'threeD' | 'textThreeD'>]?:
    | ObjectFormat[Key]
    | null;
} & {
  readonly outline?: OutlineChange | null;
  /** Of this record, too, missing fields stay as they are. */
  readonly threeD?: ThreeDChange | null;
  readonly textThreeD?: ThreeDChange | null;
  /** The theme's styles that the object shall follow where it states nothing itself. */
  readonly styleRefs?: ShapeStyleRefs | null;
  readonly image?: NewImage;
  /** Repeats the picture that fills a shape; null has it fill the shape once. */
  readonly imageTile?: PictureTile | null;
  /** Shows the picture again that was there before its pixels were changed. */
  readonly originalImage?: true;
};

/** Another picture in the place of an object's own, in the same frame. */
export interface NewImage {
  /** Base64. */
  readonly imageData: string;
  readonly imageContentType?: string;
  /** It was made of the one before, to which there is a way back. */
  readonly keepsOriginal?: boolean;
}

/** What is to change of a text body. */
export type BodyChange = { readonly [Key in keyof TextBodyFormat]?: TextBodyFormat[Key] | null };
