// What edits of a chart ask of the document around it.
import type { LookWriting } from './looks.ts';
import type { TypingHost } from './typed-series.ts';

/** `cells` are those behind the chart, hidden ones among them. */
export interface EditHost extends LookWriting, TypingHost {}
