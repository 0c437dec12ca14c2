// One drawn thing of a slide, layout or master.
//
// Lengths are points; names that end in `Px` or `Emu` have that unit. Rotations are degrees, clockwise. Colors that come
// from the theme stay references to its slots (`theme:accent1|lumMod=75000`), with the slide's color map already applied.
// Lists of shapes are flat and in painting order: a member names its group by `parentGroupId`.

import type { Chart } from '#charts/model/chart.ts';
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import type {
  FillOverlay,
  Glow,
  InnerShadow,
  OuterShadow,
  PresetShadow,
  Reflection,
  ThreeD,
} from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import type { ColorText, Fill, Outline, PictureRecolor, RelativeRect } from '#drawing/model/paint.ts';
import type { LevelStyle, SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import type { SketchStyle } from '#drawing/sketch/sketch-outline.ts';
import type { PictureRoom } from '#shapes/format/picture-room.ts';
import type { TextBodyLook } from '#shapes/format/read-text-body.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import type { BlackWhiteMode } from './black-white.ts';
import type { SlideTable } from './table.ts';

export type ShapeKind =
  | 'AUTO_SHAPE'
  | 'TEXT_BOX'
  | 'FREEFORM'
  | 'PLACEHOLDER'
  | 'PICTURE'
  | 'LINE'
  | 'GROUP'
  | 'TABLE'
  | 'CHART'
  | 'DIAGRAM'
  | 'MEDIA'
  | 'EMBEDDED_OLE_OBJECT'
  | 'GRAPHIC_FRAME';

export interface ConnectorEnd {
  readonly shapeId: number;
  readonly site: number;
}

/** The theme's styles that a shape refers to. */
export interface StyleRefs {
  readonly line?: StyleRef;
  readonly fill?: StyleRef;
  readonly effect?: StyleRef;
  readonly font?: { readonly idx: 'major' | 'minor' | 'none'; readonly color?: ColorText };
}

export interface StyleRef {
  readonly idx: number;
  readonly color: ColorText;
}

/** A chart: where it is stored. Whoever draws it reads the chart model from that part. */
export interface SlideChart {
  readonly partPath: string;
  /** A chart of the newer kinds (waterfall, sunburst …). */
  readonly extended: boolean;
  /** The address of the file that its numbers come from, where it didn't bring them along. */
  readonly linkedFile?: string;
  /** It takes over what that holds whenever the deck is opened. */
  readonly updatesItself?: true;
  /** As the part keeps it; nothing for kinds that aren't drawn, and for damaged parts. */
  readonly chart?: Chart;
}

export interface SlideDiagram extends Partial<DiagramFacts> {
  readonly dataPart?: string;
  readonly layoutPart?: string;
  readonly quickStylePart?: string;
  readonly colorsPart?: string;
  /** The part that holds the diagram as it was last drawn. */
  readonly drawingPart?: string;
  /** From where the whole diagram is seen, where it doesn't lie flat. */
  readonly scene?: ThreeD;
  /** Of diagrams of older programs: the part with their shapes, and which group of it they are. */
  readonly olderDrawing?: { readonly part: string; readonly id: string };
  /** It has nothing to show, such as one without items. */
  readonly isEmpty?: true;
}

export interface SlideMedia {
  readonly kind: 'audio' | 'video';
  readonly partPath?: string;
  /** Of media that stay outside the file. */
  readonly url?: string;
  readonly captions?: readonly ClipCaptions[];
}

/** Texts in one language that are shown as a film plays. */
export interface ClipCaptions {
  readonly id: string;
  readonly lang: string;
  readonly label: string;
  /** A WebVTT file. */
  readonly partPath: string;
}

/** An object of another program inside the slide. */
export interface SlideOleObject {
  readonly progId?: string;
  readonly partPath?: string;
  readonly showAsIcon: boolean;
}

/** An object that is linked to a file. */
export interface OleLink {
  readonly target: string;
  readonly name: string;
  readonly path?: string;
  readonly relative?: string;
  readonly item?: string;
  readonly progId?: string;
  readonly autoUpdate?: true;
  /** By which the cells are found again once they have moved. */
  readonly labels?: RangeLabels;
}

export interface ArtisticEffect {
  readonly effect: string;
  readonly value?: number;
  readonly transparency: number;
  readonly otherEffects: boolean;
  readonly originalRId?: string;
}

export interface SlideShape extends PictureRecolor, TextBodyLook {
  readonly id: number;
  readonly name: string;
  readonly hidden: boolean;
  /** Alternative text. */
  readonly descr?: string;
  readonly title?: string;
  readonly decorative: boolean;
  /** What a picture has that took the place of a larger one. */
  readonly pictureRoom?: PictureRoom;
  /** How it is shown without colors, where it has a wish. */
  readonly blackWhiteMode?: BlackWhiteMode;
  /** The mark by which comments find the shape again. */
  readonly creationId?: string;
  /** The element of the file, such as `p:sp` or `p:graphicFrame`. */
  readonly elementTag: string;
  /** Drawn with a pen. */
  readonly isInk?: true;
  /** One for each path of its form, where it was drawn with several pens, or pressed more and less. */
  readonly inkPens?: readonly { readonly color: ColorText; readonly widthPt: number }[];
  /** The layer that a slide shows this shape from; absent on the slide's own. */
  readonly sourceLayer?: 'layout' | 'master' | 'ink';
  /** A translation of that many characters was too long for the shape. */
  readonly translatedLength?: number;
  readonly promotedFrom?: { readonly layer: 'layout' | 'master'; readonly shapeId: string };
  readonly parentGroupId?: number;

  readonly shapeType: ShapeKind;
  /** The preset geometry, such as `chevron`. */
  readonly autoShapeType?: string;
  /** The preset's adjust values that the file states, by guide name. */
  readonly shapeAdjustments?: Readonly<Record<string, number>>;
  /**
   * Custom geometry as SVG paths in a box of 1 by 1, with the marks of `path-marks.ts` in front.
   */
  readonly geometryPaths?: readonly string[];
  readonly connectionGeometry?: ShapeGeometry;
  readonly connectorStart?: ConnectorEnd;
  readonly connectorEnd?: ConnectorEnd;

  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly flipH?: true;
  readonly flipV?: true;
  /** What a placeholder's box takes from its layout or master. */
  readonly placeholderInheritedTransform?: {
    readonly rotation?: number;
    readonly flipH?: boolean;
    readonly flipV?: boolean;
  };
  /** The whole box comes from the layout or master. */
  readonly positionInherited?: true;
  readonly locks?: {
    readonly aspect?: true;
    readonly move?: true;
    readonly resize?: true;
    readonly turn?: true;
    readonly group?: true;
    readonly select?: true;
    readonly text?: true;
  };

  readonly isPlaceholder: boolean;
  /** `TITLE`, `CENTER_TITLE`, `SUBTITLE`, `BODY`, `OBJECT`, `PICTURE`, `CHART`, `TABLE`, `DATE`, `FOOTER` … */
  readonly placeholderType?: string;
  readonly placeholderIdx?: number;
  readonly placeholderHasCustomPrompt?: boolean;
  readonly placeholderOrientation?: 'vert';
  readonly placeholderSize?: 'half' | 'quarter';
  /** The look that the placeholder's list levels hand to paragraphs without their own. */
  readonly placeholderLevelStyles?: readonly LevelStyle[];

  readonly fill?: Fill;
  /** The shape is filled with what the slide's background shows beneath it. */
  readonly useBackgroundFill?: true;
  /** Stands behind a picture. */
  readonly pictureBackingFill?: Fill;
  readonly outline?: Outline;
  readonly shadow?: OuterShadow;
  readonly innerShadow?: InnerShadow;
  readonly presetShadow?: PresetShadow;
  readonly glow?: Glow;
  readonly reflection?: Reflection;
  readonly softEdgeRadiusPt?: number;
  readonly fillOverlay?: FillOverlay;
  readonly threeD?: ThreeD;
  /** The line looks drawn by hand. */
  readonly lineSketch?: SketchStyle;
  readonly styleRefs?: StyleRefs;

  /** Paragraphs joined by line feeds. */
  readonly textContent: string;
  readonly textLines?: readonly SlideTextLine[];
  readonly textEditable: boolean;
  readonly fontName?: string;
  readonly fontSizePt?: number;
  readonly fontBold?: boolean;
  readonly fontItalic?: boolean;
  readonly fontUnderline?: boolean;
  readonly fontColor?: ColorText;
  readonly themeFontKind?: 'major' | 'minor';
  readonly textAlign?: TextAlign;
  /** The field that makes up the whole text, in lower case (`slidenum`, `datetime1` …), and its language. */
  readonly autoField?: string;
  readonly autoFieldLocale?: string;

  readonly tableData?: SlideTable;
  readonly chartData?: SlideChart;
  readonly diagram?: SlideDiagram;
  readonly media?: SlideMedia;
  readonly ole?: SlideOleObject;
  readonly oleLink?: OleLink;

  /** The picture as base64, or its key in the deck's media table. */
  readonly imageData?: string;
  readonly imageContentType?: string;
  readonly imagePartPath?: string;
  /** A picture that stays outside the file. */
  readonly imageLink?: string;
  readonly svgImageData?: string;
  /** What the picture was before its pixels were changed. */
  readonly originalImageData?: string;
  /** The degrees by which the photo's file asks to turn it, where the shape's frame does that already. */
  readonly imageTurnedByFrame?: number;
  readonly imageCrop?: RelativeRect;
  readonly artisticEffect?: ArtisticEffect;

  readonly hyperlink?: SlideLink;
  readonly hoverHyperlink?: SlideLink;

  // What shapes of a diagram's drawing carry; they are members of the diagram's frame.
  /** The item that it shows, or that it stands beside. */
  readonly smartArtPointId?: string;
  readonly smartArtShapeModelId?: string;
  /** Where the text lies when it isn't the shape's own box: insets from the box, as seen from the text. */
  readonly smartArtTextFrame?: RelativeRect;
  /** What a shape of a diagram shows while it is edited, as long as it has no text. */
  readonly smartArtPrompt?: string;
  /** The layout of the diagram keeps it for a picture. */
  readonly smartArtTakesPicture?: boolean;
  readonly smartArtFittedScale?: number;
  readonly smartArtFittedLineSpacingPt?: number;
  readonly smartArtFontGroup?: string;
  readonly smartArtFontRelative?: Readonly<Partial<Record<'left' | 'top' | 'right' | 'bottom', boolean>>>;
}
