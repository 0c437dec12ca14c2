// The ribbon as an editor describes it: tabs, groups, and the controls that draw its commands.

/** What draws a command in the ribbon. Small controls stand in two rows, large ones over both. */
export type RibbonControl =
  | {
      readonly kind: 'button' | 'toggle';
      readonly command: string;
      readonly large?: boolean;
      /** Shows the label beside a small icon. */
      readonly text?: boolean;
    }
  /** The families offered; without them, those that the application brings along. */
  | { readonly kind: 'font'; readonly command: string; readonly choices?: readonly Choice[] }
  | { readonly kind: 'size'; readonly command: string }
  /** The command's value is the color now in force; it runs with the value chosen, `none` and `auto` included. */
  | {
      readonly kind: 'color';
      readonly command: string;
      readonly theme?: readonly ColorChoice[];
      /** There are no others than these. */
      readonly only?: readonly ColorChoice[];
      /** What the choices of no color and of the usual one are called, where there are such. */
      readonly none?: string;
      readonly automatic?: string;
      /** What a click gives before any color was chosen. */
      readonly first?: string;
    }
  | {
      readonly kind: 'choice';
      readonly command: string;
      readonly choices: readonly Choice[];
      /** Its label stands beside it. */
      readonly named?: boolean;
      readonly width?: number;
      /** It shows one of several that are selected: the same may be chosen again, for all others to follow. */
      readonly isOfOne?: boolean;
    }
  /** A value with its name beside it: typed, or chosen from some usual ones. */
  | {
      readonly kind: 'typed';
      readonly command: string;
      readonly choices: readonly string[];
      readonly width?: number;
    }
  /** Likewise a length, in the person's unit. */
  | { readonly kind: 'length'; readonly command: string; readonly width?: number }
  | {
      readonly kind: 'menu';
      readonly label: string;
      readonly icon?: string;
      readonly commands: readonly string[];
      /** The command that runs as it opens, where something has to be read before all entries are known. */
      readonly opening?: string;
      readonly large?: boolean;
      /** Shows the label beside a small icon. */
      readonly text?: boolean;
      /** The same where the window is wide enough for all such labels. */
      readonly named?: boolean;
    }
  /** Squares to pick a table's size from; the command runs with columns and rows, such as `3x2`. */
  | { readonly kind: 'tableSize'; readonly command: string; readonly large: true }
  /** Ends the upper row; without it, both rows come out about equally long. */
  | { readonly kind: 'break' }
  /** Tiles in the ribbon, and all of them in a list that opens below. */
  | {
      readonly kind: 'gallery';
      readonly command: string;
      readonly choices: readonly Choice[];
      /** Only a button with this label stands in the ribbon, and opens the list. */
      readonly button?: string;
      readonly large?: boolean;
      /** Their pictures alone don't tell them apart: names stand below them. */
      readonly captions?: boolean;
      /** For pictures that are no larger than icons. */
      readonly smallTiles?: boolean;
      /** Commands below the tiles of the list that opens. */
      readonly more?: readonly string[];
      /** A tile's own menu: commands that run with its value. */
      readonly tileMenu?: readonly string[];
    };

/** One entry of a list or gallery; `picture` is a data or blob address. */
export interface Choice {
  readonly value: string;
  readonly label: string;
  readonly picture?: string;
  /** Choices of a group stand under its name in a list or a gallery that opens. */
  readonly group?: string;
  readonly style?: Readonly<Record<string, string | number>>;
}

/** A color of the document's theme: the value that is stored, and what it looks like now. */
export interface ColorChoice {
  readonly value: string;
  readonly color: string;
  readonly label: string;
}

export interface RibbonTab {
  readonly id: string;
  readonly label: string;
  /** Tabs that belong to a selected object, such as a picture, stand apart at the end. */
  readonly contextual?: boolean;
  /** It comes to the front when it appears; the tab before it comes back afterwards. */
  readonly opens?: boolean;
  readonly groups: readonly RibbonGroup[];
}

export interface RibbonGroup {
  readonly label: string;
  /** In a narrow window groups fold into a button each: the lowest rank first, from the right end; 0 without one. */
  readonly rank?: number;
  readonly controls: readonly RibbonControl[];
}
