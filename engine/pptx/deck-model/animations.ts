// What moves on a slide in the show, in the order in which it plays: first what the slide's own course brings, then what
// a click on a shape starts. Edits name an effect by its place in this order.
import type { ColorText } from '#drawing/model/paint.ts';

/** Effects bring a shape, take it away, stress it, or lead it along a path; the last two are commands to clips. */
export type EffectClass = 'entr' | 'exit' | 'emph' | 'path' | 'verb' | 'mediacall';

export interface AnimationEffect {
  /** 0 for an effect on something else than a shape. */
  readonly shapeId: number;
  /** The shape is a graphic of the slide's layout or master. */
  readonly layer?: 'layout' | 'master';
  /** The paragraphs that it is about, both ends included; without them it is about the whole shape. */
  readonly paragraphs?: readonly [first: number, last: number];
  /** What of a chart it is about: a series, a category, or one point; without either, what stands around them. */
  readonly chartPart?: { readonly series?: number; readonly category?: number };
  /** The shape of a diagram that it is about, by its `smartArtShapeModelId`. */
  readonly diagramPart?: string;
  /** Neighbors with the same number on the same shape bring it part by part. */
  readonly group?: number;
  readonly presetClass: EffectClass;
  /** Which effect of its class, such as 10 for Fade, and which way it goes. */
  readonly presetId: number;
  readonly presetSubtype: number;
  readonly start: 'onClick' | 'withPrevious' | 'afterPrevious';
  readonly delayMs: number;
  /** Of one round. */
  readonly durationMs: number;
  /** How often it plays; `click`: until the next click, `slide`: until the next slide. */
  readonly repeat?: number | 'click' | 'slide';
  /** Each round also goes back the way it came. */
  readonly autoReverse?: true;
  /** When it is over, the shape is again as it was before. */
  readonly rewinds?: true;
  /** The share of a round, from 0 to 1, in which it gathers speed, and the one in which it slows down. */
  readonly smoothStart?: number;
  readonly smoothEnd?: number;
  /** It reaches letter after letter, or word after word. */
  readonly pieces?: {
    readonly by: 'letter' | 'word';
    /** How much later each of them begins than the one before. */
    readonly everyMs: number;
    /** The last one begins. */
    readonly backwards?: true;
  };
  /** A click on this shape starts it, whenever it comes. */
  readonly trigger?: number;
  /** What a clip is told, such as `playFrom(0.0)` or `togglePause`. */
  readonly command?: string;
  /** The way of a path effect, in shares of the slide. */
  readonly path?: string;
  /** It stays where it is on the slide when its shape is moved. */
  readonly pathLocked?: true;
  /** How far that way is turned, in 60000ths of a degree, and about which point: in 100000ths of the slide from its start. */
  readonly pathTurn?: {
    readonly rotation: number;
    readonly rotationCenter?: { readonly x: number; readonly y: number };
  };
  /** How far an emphasis turns the shape, in degrees, and to which share it scales it. */
  readonly turn?: number;
  readonly scale?: readonly [x: number, y: number];
  /** What becomes of the shape when the effect is over, or with the click after it. */
  readonly afterwards?: 'hide' | 'hideOnNextClick' | { readonly color: ColorText };
  /** Of an effect that has no name here: what it does to the shape. */
  readonly changes?: readonly EffectChange[];
}

/** Something of a shape that changes over time. */
export type EffectChange = ValueChange | ColorChange;

interface ChangeTime {
  /** Where a round is at some of its moments, both from 0 to 1; without it, it goes evenly. */
  readonly pace?: readonly (readonly [at: number, is: number])[];
  readonly fromMs: number;
  /** Of one round. */
  readonly durationMs: number;
  readonly rounds?: number;
  /** Each round also goes back the way it came. */
  readonly goesBack?: true;
}

export interface ValueChange extends ChangeTime {
  /**
   * Places and sizes are shares of the slide, and places those of the shape's middle. The last five are looks of its
   * letters: `bold`, `italic` and `true`, or another word for none of it, a family of fonts, and a multiple of their size.
   */
  readonly of:
    | 'x'
    | 'y'
    | 'width'
    | 'height'
    | 'turn'
    | 'opacity'
    | 'visible'
    | 'filter'
    | 'bold'
    | 'italic'
    | 'underline'
    | 'font'
    | 'fontSize';
  /** Such as `wipe(left)`: in which form the shape comes or goes. */
  readonly filter?: string;
  readonly keys: readonly KeyValue[];
  /** Comes to what the shape has already. */
  readonly isAdded?: true;
}

/**
 * The colors of a shape's fills, lines or letters go over to others. `color` is all of them, but for letters on a fill:
 * they can still be read.
 */
export interface ColorChange extends ChangeTime {
  readonly of: 'fillColor' | 'lineColor' | 'textColor' | 'color';
  /** Their own without it. */
  readonly from?: ColorText;
  readonly to?: ColorText;
  /** What comes to the own color instead: degrees of hue, saturation and lightness, or red, green and blue. */
  readonly by?: { readonly space: 'hsl' | 'rgb'; readonly values: readonly [number, number, number] };
}

export interface KeyValue {
  /** From 0 to 1. */
  readonly at: number;
  /** A number, a formula, or a word such as `hidden`. */
  readonly value: string;
  /** Makes the value of `$`, which stands between this value and the next. */
  readonly formula?: string;
}

/** How a film or sound plays in the show. */
export interface ClipSettings {
  readonly shapeId: number;
  /** From 0 to 1. */
  readonly volume: number;
  readonly muted: boolean;
  readonly loop: boolean;
  /** Shows its first picture again when it is over. */
  readonly rewind: boolean;
  readonly hideWhenStopped: boolean;
  /** 1 when it ends with its slide. */
  readonly playAcrossSlides: number;
  readonly fullScreen: boolean;
}
