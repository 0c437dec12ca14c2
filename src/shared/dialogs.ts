// Questions of the main process, as the page that shows them knows them.

/**
 * An attribute of a page's root: the page asked for the choice of a file, and keys are meant for that window. It goes
 * when the window is on its way.
 */
export const asksForFile = 'data-asks-for-file';

export interface FileFilter {
  readonly name: string;
  /** Without dots; `*` stands for every file. */
  readonly extensions: readonly string[];
}

export interface MessageBox {
  readonly kind: 'info' | 'warning' | 'error' | 'question';
  readonly message: string;
  readonly detail?: string;
  readonly buttons: readonly string[];
  readonly default?: number;
  /** What dismissing answers; without it, the last button. */
  readonly cancel?: number;
}

export interface OpenBox {
  readonly title?: string;
  readonly button?: string;
  readonly folder?: string;
  readonly filters?: readonly FileFilter[];
  readonly several?: boolean;
  /** Files begin with the one that changed last, instead of by their names. */
  readonly newestFirst?: boolean;
  /** Chooses folders in place of files. */
  readonly folders?: boolean;
}

export interface SaveBox {
  readonly title?: string;
  /** The proposed file, or just its name. */
  readonly path?: string;
  readonly filters?: readonly FileFilter[];
  /** All endings that the file may have, where others would make it unreadable: they get the chosen one. */
  readonly endings?: readonly string[];
}

/** One entry of a folder in the file chooser. */
export interface FolderEntry {
  readonly name: string;
  readonly path: string;
  readonly isFolder: boolean;
  /** Milliseconds since 1970. */
  readonly changed: number;
  readonly size: number;
}

/** What the file chooser shows now; the main process lists folders, the page only draws them. */
export interface ChooserState {
  readonly mode: 'open' | 'save' | 'folder';
  readonly title: string;
  readonly button: string;
  readonly several: boolean;
  /** Files begin with the one that changed last, instead of by their names. */
  readonly newestFirst?: boolean;
  readonly folder: string;
  /** The folders above, from the disk's root down. */
  readonly above: readonly { readonly name: string; readonly path: string }[];
  readonly places: readonly { readonly name: string; readonly path: string }[];
  readonly entries: readonly FolderEntry[];
  readonly filters: readonly FileFilter[];
  readonly filter: number;
  /** The proposed name when saving. */
  readonly name: string;
  /** Why the last answer led nowhere. */
  readonly problem?: string;
}

export type ChooserAnswer =
  | { readonly go: string; readonly name?: string; readonly filter?: number }
  | { readonly newFolder: string; readonly name?: string; readonly filter?: number }
  | { readonly chosen: readonly string[]; readonly filter: number }
  | { readonly dismissed: true };
