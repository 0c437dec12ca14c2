// A whole presentation as pages, renderer, exports and the agent read it: plain records that can be copied
// to another thread. Nothing in it refers back to the package, and nothing in it is ever changed.

import type { DeckGuide } from './guides.ts';
import type { NotesPageField } from './notes.ts';
import type { ShowSettings } from './show-settings.ts';
import type { Slide, SlideLayout, SlideMaster } from './slide.ts';
import type { SlideTheme } from './theme.ts';

/** A part that could not be read as it stands. */
export interface DamagedPart {
  readonly path: string;
  /** What was readable of it is used. */
  readonly recovered: boolean;
  /** The part is missing from the deck. */
  readonly leftOut?: true;
  readonly malformedXml?: true;
}

export interface DeckSection {
  readonly id: string;
  readonly name: string;
  /** Positions in the deck, from 0. */
  readonly slides: readonly number[];
}

export interface CustomShow {
  readonly id: number;
  readonly name: string;
  readonly slides: readonly number[];
}

export interface Scale {
  readonly n: number;
  readonly d: number;
}

export interface MediaEntry {
  readonly bytes: Uint8Array;
  readonly mime: string;
}

export interface DeckModel {
  /** One for each entry of the slide list, in its order; `slides[i].index` is `i`. */
  readonly slides: readonly Slide[];
  readonly layouts: readonly SlideLayout[];
  readonly masters: readonly SlideMaster[];
  readonly dimensions: { readonly width: number; readonly height: number };
  /** Of the first master. */
  readonly theme: SlideTheme;
  /** The number that the first slide shows. */
  readonly firstSlideNum: number;
  readonly sections?: readonly DeckSection[];
  readonly customShows?: readonly CustomShow[];
  /** Missing where nobody has set up a show. */
  readonly show?: ShowSettings;
  /** Missing where nobody has placed any. */
  readonly guides?: readonly DeckGuide[];
  /** Whoever opens it is asked to look at it only. */
  readonly readOnlyRecommended?: true;
  /** How notes pages and handouts lie. */
  readonly notesSize?: { readonly width: number; readonly height: number };
  /** What printed notes stand on. */
  readonly notesMaster?: SlideMaster;
  /** What handouts show in their corners. */
  readonly handoutFields?: readonly NotesPageField[];
  readonly gridSpacing?: { readonly width: number; readonly height: number };
  readonly viewSnap?: { readonly snapToGrid: boolean; readonly snapToObjects: boolean };
  /** What was in front when it was last saved, such as `sldSorterView`; missing for a slide. */
  readonly lastView?: string;
  readonly normalView?: {
    readonly restoredLeft?: number;
    readonly restoredTop?: number;
    /** Missing where the slide fills the window. */
    readonly slideScale?: Scale;
  };
  readonly sorterScale?: Scale;
  readonly damagedParts?: readonly DamagedPart[];
  /** Pictures by their key, when the reader was asked to keep them out of the records. */
  readonly media?: Readonly<Record<string, MediaEntry>>;
}
