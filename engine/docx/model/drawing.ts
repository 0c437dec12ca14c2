// Pictures, drawn shapes, charts, diagrams and text boxes, in line with the text or floating. Lengths in points.
import type { XmlNode } from '#core/xml/node.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { TextBodyLook } from '#shapes/format/read-text-body.ts';
import type { WordBend } from '#shapes/older/word-bends.ts';
import type { ImagePrimitive } from '#types/scene.ts';
import type { WordBlock } from './document.ts';
import type { Font } from './font.ts';
import type { WordParagraph } from './paragraph.ts';
import type { RevisionMark } from './run.ts';
import type { SourceRef } from './source-ref.ts';
import type { Margins } from './table.ts';

/** Where a floating object stands and how text flows around it. */
export interface Placement {
  /** Of a floating object: whether it came or went in a tracked change. */
  readonly revision?: RevisionMark;
  readonly x: number;
  readonly y: number;
  /** What `x` and `horizontalAlign` count from: `column`, `page`, `margin`, `character`, a margin area … */
  readonly horizontalFrom: string;
  /** `paragraph`, `line`, `page`, `margin`, a margin area … */
  readonly verticalFrom: string;
  /** Aligned instead of offset. */
  readonly horizontalAlign?: string;
  readonly verticalAlign?: string;
  readonly wrap?: 'none' | 'square' | 'tight' | 'through' | 'topAndBottom';
  /** The sides that text flows on: `bothSides`, `left`, `right`, `largest`. */
  readonly wrapText?: string;
  readonly wrapDistance?: Margins;
  /** Of tight wraps: the outline that text keeps to, in shares of the frame (0 to 1). */
  readonly wrapPolygon?: readonly (readonly [x: number, y: number])[];
  /** A position in shares of the page or its margin box, which replaces `x` or `y`. */
  readonly xShare?: AnchorShare;
  readonly yShare?: AnchorShare;
  /** Sizes that follow the page; `width` and `height` are what they come to on the section's page. */
  readonly relativeSize?: RelativeSize;
  /** How far effects reach beyond the frame, which text keeps clear of too. */
  readonly wrapEffect?: EffectExtent;
  /** Placed inside its table cell unless `false`. */
  readonly layoutInCell?: boolean;
  readonly allowOverlap?: boolean;
  readonly behindText?: boolean;
  /** The stacking order; higher lies in front. */
  readonly relativeHeight: number;
}

/** Of a drawing that stands in the line, as a character does. */
export const inLinePlacement: Placement = Object.freeze({
  x: 0,
  y: 0,
  horizontalFrom: 'character',
  verticalFrom: 'line',
  relativeHeight: 0,
});

export interface AnchorShare {
  readonly from: string;
  /** 1 is the whole. */
  readonly share: number;
}

export interface RelativeSize {
  readonly width?: AnchorShare;
  readonly height?: AnchorShare;
}

/** A picture, drawn shape, chart or diagram. */
export interface DrawingImage extends Placement {
  /** The picture; empty for a drawn shape and for a carrier that only keeps a group's place. */
  readonly dataUri: string;
  /** What the picture was before its pixels were changed. */
  readonly originalUri?: string;
  readonly width: number;
  readonly height: number;
  readonly source: SourceRef;
  /** The paragraph that holds the drawing. */
  readonly anchorParagraph: SourceRef;
  /** In line with the text: a run's U+FFFC carries the same record. */
  readonly inline: boolean;
  readonly behindText: boolean;
  /** Degrees, clockwise. */
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
  /** Shares of the picture cut off at each side. */
  readonly crop?: Margins;
  /** A picture's outline; a drawn shape's stands in its `paint`. */
  readonly outline?: Outline;
  readonly effects?: PictureEffects;
  /** The room that effects take around the frame. */
  readonly effect?: EffectExtent;
  readonly shape?: DrawnShape;
  readonly paint?: ShapePaint;
  /** Of a group's member: its own frame, in points from the group's top left corner. */
  readonly memberFrame?: MemberFrame;
  /** Of a group's member: its place in the group, back to front. */
  readonly groupOrder?: number;
  /** Of an inline group's member: the `textBoxId` of the empty drawing that keeps the group's place in the line. */
  readonly inlineGroup?: string;
  /** Ties the drawing to the text box with the same `inlineId`, or to the members with the same `inlineGroup`. */
  readonly textBoxId?: string;
  readonly graphic?: DrawingGraphic;
  readonly textPath?: TextPath;
  readonly title?: string;
  readonly description?: string;
  readonly hyperlink?: { readonly uri?: string; readonly anchor?: string };
}

/** Text that is stretched to fill the frame, such as a watermark. */
export interface TextPath {
  readonly text: string;
  readonly font: Font;
  /** Missing on a straight line of text. */
  readonly bend?: WordBend;
}

export interface MemberFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

export type EffectExtent = Margins;

/** A shape's outline, to be drawn in a box of any size. */
export interface DrawnShape {
  readonly geometry: ShapeGeometry;
  /** Of a preset: the values that its file changes. */
  readonly adjustments?: Readonly<Record<string, number>>;
}

/** What fills and outlines a shape, and is drawn around it; all colors are resolved. */
export interface ShapePaint {
  readonly fill?: Fill;
  readonly line?: Outline;
  readonly effects?: Effects;
}

/** What is done to a picture's own colors, and drawn around it. */
export interface PictureEffects extends Effects {
  /** 0 to 1. */
  readonly opacity?: number;
  readonly filters?: ImagePrimitive['filters'];
}

/** A chart, by its part, or a diagram, by the shapes that were saved for it. */
export type DrawingGraphic =
  | { readonly kind: 'chart'; readonly part: string }
  | {
      readonly kind: 'diagram';
      /** The parts of its data and of the drawing that was saved for it. */
      readonly data: string;
      readonly drawing?: string;
      /** Its shapes as the layout draws them, where no drawing was saved. */
      readonly laidOut?: XmlNode;
      /** The part of its quick style, which may look at the whole from aside. */
      readonly quickStyle?: string;
      readonly points: readonly DiagramPoint[];
    };

/** Which item of a diagram's data a shape shows; the frame is relative to the diagram's. */
export interface DiagramPoint {
  readonly pointId: string;
  /** How the items below it hang from it, such as `std`. */
  readonly branch?: string;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** A text box of any story; its content is a story of its own. */
export interface DrawingTextBox extends Placement {
  readonly paragraphs: readonly WordParagraph[];
  /** The whole content, kept where it holds a table. */
  readonly blocks?: readonly WordBlock[];
  readonly source: SourceRef;
  readonly anchorParagraph: SourceRef;
  readonly width: number;
  readonly height: number;
  /** From the box's edges to its text. */
  readonly margin: Margins;
  /** Turned text, such as `vert` or `vert270`. */
  readonly vertical?: string;
  readonly anchor?: 't' | 'ctr' | 'b';
  /** The text doesn't turn with the box. */
  readonly isUpright?: boolean;
  /** The form into which it is bent. */
  readonly bend?: NonNullable<TextBodyLook['prstTxWarp']>;
  /** Nor does it turn in space with it. */
  readonly isFlat?: boolean;
  /** The box grows to its text. */
  readonly textOverflow?: boolean;
  readonly autoFit?: { readonly outlineWidth: number };
  /** Lines don't wrap at the box's width. */
  readonly noWrap?: boolean;
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
  readonly shape?: DrawnShape;
  readonly paint?: ShapePaint;
  /** Of a text box in line with the text: the `textBoxId` of the object character that keeps its place. */
  readonly inlineId?: string;
  /** A chain of boxes that text flows through; `seq` 0 is its head and holds the text. */
  readonly chain?: { readonly id: string; readonly seq: number };
  /** Of a box in a group: its place among the group's members, and its frame there. */
  readonly groupMember?: number;
  readonly memberFrame?: MemberFrame;
}

/** A shape that stands more across than upright is laid out with its width and height exchanged. */
export function layoutSwapped(degrees: number): boolean {
  const turn = ((degrees % 180) + 180) % 180;
  return turn >= 45 && turn < 135;
}
