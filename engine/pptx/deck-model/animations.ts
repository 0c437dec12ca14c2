// What moves on a slide in the show, in the order in which it plays. Edits name an effect by its place in this order.

/** Effects bring a shape, take it away, stress it, or lead it along a path; the last two are commands to clips. */
export type EffectClass = 'entr' | 'exit' | 'emph' | 'path' | 'verb' | 'mediacall';

export interface AnimationEffect {
  /** 0 for an effect on something else than a shape. */
  readonly shapeId: number;
  /** The paragraphs that it is about, both ends included; without them it is about the whole shape. */
  readonly paragraphs?: readonly [first: number, last: number];
  readonly presetClass: EffectClass;
  /** Which effect of its class, such as 10 for Fade, and which way it goes. */
  readonly presetId: number;
  readonly presetSubtype: number;
  readonly start: 'onClick' | 'withPrevious' | 'afterPrevious';
  readonly delayMs: number;
  readonly durationMs: number;
  /** The way of a path effect, in shares of the slide. */
  readonly path?: string;
  /** How far an emphasis turns the shape, in degrees, and to which share it scales it. */
  readonly turn?: number;
  readonly scale?: readonly [x: number, y: number];
}
