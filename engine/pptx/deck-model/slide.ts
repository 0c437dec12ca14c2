// Slides, layouts and masters.
import type { ColorText, Fill } from '#drawing/model/paint.ts';
import type { AnimationEffect, ClipSettings } from './animations.ts';
import type { SlideComment } from './comments.ts';
import type { DeckGuide } from './guides.ts';
import type { SlideNotes } from './notes.ts';
import type { SlideShape } from './shape.ts';
import type { ColorMap, SlideTheme } from './theme.ts';

/** Which of the theme's background styles a slide, layout or master uses. */
export interface BackgroundStyleRef {
  readonly idx: number;
  readonly color: string;
}

export interface SlideTransition {
  /** `none`, or the effect's name, such as `fade` or `push`. */
  readonly kind: string;
  /** The attributes of the effect's element. */
  readonly options: Readonly<Record<string, string>>;
  readonly durationMs?: number;
  readonly speed?: 'slow' | 'med' | 'fast';
  readonly advanceOnClick: boolean;
  readonly advanceAfterMs?: number;
  readonly sound?:
    | { readonly type: 'stopPrevious' }
    | {
        readonly type: 'file';
        readonly name: string;
        readonly loop: boolean;
        readonly partPath?: string;
        readonly relId?: string;
      };
}

export interface Slide {
  /** The position in the deck, from 0. */
  readonly index: number;
  /** The number of the entry in the deck's slide list. */
  readonly sldId?: number;
  readonly partPath: string;
  readonly name?: string;
  /** The layout's `id`. */
  readonly layoutId?: number;
  readonly hidden: boolean;
  /**
   * The slide's own, in painting order, with what placeholders inherit filled in. Unless the slide hides the
   * background graphics, its layout's `shapes` are drawn beneath them.
   */
  readonly shapes: readonly SlideShape[];
  /** Strokes of a pen that older programs keep beside the slide; they lie over its shapes. */
  readonly ink?: readonly SlideShape[];
  readonly colorMap?: ColorMap;
  /** The background that is drawn, its own or inherited, with the theme's colors looked up. */
  readonly backgroundFill?: Fill;
  readonly backgroundColor?: ColorText;
  readonly backgroundStyle?: BackgroundStyleRef;
  readonly backgroundFillInheritedFromLayout?: boolean;
  /** The slide leaves out the shapes of its layout and master. */
  readonly hideBackgroundGraphics?: boolean;
  readonly transition?: SlideTransition;
  /** What plays as the slide is shown. */
  readonly animations?: readonly AnimationEffect[];
  /** What its layout and master have play before. */
  readonly inheritedAnimations?: readonly AnimationEffect[];
  /** They play, but aren't stored in a way that edits could change. */
  readonly animationsFixed?: true;
  /** How its films and sounds play. */
  readonly clips?: readonly ClipSettings[];
  readonly notes?: SlideNotes;
  readonly comments?: readonly SlideComment[];
  /** Not read yet: only `index`, `sldId` and `partPath` count. */
  readonly stub?: true;
  /** The slide's part can't be read or isn't in the file; the slide is shown empty. */
  readonly unreadable?: 'damaged' | 'missing';
  /** It stands for a master or layout that is edited: it shows what placeholders and fields stand for. */
  readonly isMaster?: true;
}

export interface SlideLayout {
  /** The number of the entry in its master's layout list. */
  readonly id: number;
  readonly partPath: string;
  /** The part path of the master. */
  readonly masterId: string;
  readonly layoutName: string;
  readonly masterName: string;
  readonly layoutType?: string;
  readonly preserved?: boolean;
  /** What a slide on this layout shows from the master and the layout. */
  readonly shapes: readonly SlideShape[];
  readonly ownShapes: readonly SlideShape[];
  readonly masterPlaceholderShapes: readonly SlideShape[];
  readonly colorMap?: ColorMap;
  readonly colorMapInheritedFromMaster: boolean;
  readonly hideBackgroundGraphics: boolean;
  readonly backgroundInheritedFromMaster: boolean;
  readonly backgroundStyle?: BackgroundStyleRef;
  readonly backgroundColor?: ColorText;
  readonly backgroundFill?: Fill;
  readonly transition?: SlideTransition;
  readonly guides?: readonly DeckGuide[];
  /** Its shapes aren't read yet. */
  readonly lazy?: true;
}

export interface SlideMaster {
  /** The part path. */
  readonly id: string;
  /** The number of the entry in the deck's master list. */
  readonly registrationId?: number;
  readonly name: string;
  readonly preserved?: boolean;
  readonly theme?: SlideTheme;
  readonly colorMap?: ColorMap;
  readonly shapes: readonly SlideShape[];
  readonly guides?: readonly DeckGuide[];
  readonly backgroundFill?: Fill;
  readonly backgroundColor?: ColorText;
  readonly backgroundStyle?: BackgroundStyleRef;
  /** The master with its layouts and theme as a theme file, base64. */
  readonly themeArchive?: string;
  readonly themeArchiveError?: string;
  /** The theme file can be asked for. */
  readonly themeArchiveLazy?: true;
}
