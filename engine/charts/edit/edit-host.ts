// What edits of a chart ask of the document around it.

import type { TypingHost } from '#charts/edit/series/typed-series.ts';
import type { LookWriting } from './looks.ts';

/** `cells` are those behind the chart, hidden ones among them. */
export interface EditHost extends LookWriting, TypingHost {}
