// What the elements of a chart share: how they look, where a person put them, and their texts.
import type { Effects, ThreeD } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';

export interface MarkLook {
  readonly fill?: Fill;
  readonly line?: Outline;
  readonly effects?: Effects;
  /** As stated; what of it shows is among the effects. */
  readonly threeD?: ThreeD;
}

/** Of elements that are nothing but a line, such as gridlines. */
export interface LineLook extends Outline {
  readonly effects?: Effects;
}

export const lookOfLine = ({ effects, ...line }: LineLook): MarkLook => ({
  line,
  ...(effects && { effects }),
});

/** Where the person put an element, as fractions of the chart. */
export interface ManualPlace {
  readonly x?: number;
  readonly y?: number;
  readonly w?: number;
  readonly h?: number;
  /** The numbers count from the automatic place. */
  readonly isOffset: boolean;
  /** Of the plot: the box is that of the marks alone, without the labels of the axes. */
  readonly isInner: boolean;
}

export interface ChartFont extends SceneFont {
  /** Written in capitals, whatever is stored; what isn't one already may be smaller. */
  readonly capitals?: 'all' | 'small' | 'none';
  /** The color behind the letters. */
  readonly highlight?: string;
}

export interface TextPiece {
  readonly text: string;
  readonly font: ChartFont;
  /** Letters above or below their line, in sizes of the font around them. */
  readonly raise?: number;
}

/** A line of a text whose letters don't all look alike. */
export type TextLine = readonly TextPiece[];

export interface ChartTitle {
  readonly text: string;
  /** Of its first letter. */
  readonly font: ChartFont;
  /** The same text, where its letters look different; one for each line of `text`. */
  readonly lines?: readonly TextLine[];
  readonly look: MarkLook;
  /** The text is the one that belongs there, not one that a person gave. */
  readonly isAutomatic: boolean;
  /** The cell whose text it is. */
  readonly link?: string;
  /** Lies over the plot and takes no room. */
  readonly overlay: boolean;
  /** Degrees, clockwise. */
  readonly rotation?: number;
  /** Letters stand upright, one below the other. */
  readonly isStacked?: boolean;
  readonly place?: ManualPlace;
}
