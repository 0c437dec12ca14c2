// What the menu needs to know of the window in front, as its page last reported it.
import type { DocumentKind } from '#shared/documents/documents.ts';
import type { WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

/** The four checks of View ▸ Grid and Guides, by the commands that they run. */
export const gridAndGuidesCommands = {
  'view.rulers': tr('Rulers'),
  'view.gridlines': tr('Gridlines'),
  'view.guides': tr('Guides'),
  'view.snapToGrid': tr('Snap to Grid'),
};

export type GridAndGuidesChecks = Readonly<Record<keyof typeof gridAndGuidesCommands, boolean>>;

export interface MenuState {
  readonly front: DocumentKind | null;
  readonly saveEnabled: boolean;
  readonly saveAllEnabled: boolean;
  /** Pinned files first, then those that were used last. */
  readonly recent: readonly {
    readonly name: string;
    readonly open: (window: WindowId | undefined) => Promise<void>;
  }[];
  /** The person's own, of all kinds. */
  readonly templates: readonly {
    readonly name: string;
    readonly kind: DocumentKind;
    readonly open: (window: WindowId | undefined) => Promise<void>;
  }[];
  /** Nothing where the document in front has no such flag. */
  readonly readOnlyRecommended?: boolean | undefined;
  /** Nothing where the document in front has neither grid nor guides. */
  readonly gridAndGuides?: GridAndGuidesChecks | undefined;
}

export const emptyMenuState: MenuState = {
  front: null,
  saveEnabled: false,
  saveAllEnabled: false,
  recent: [],
  templates: [],
  readOnlyRecommended: undefined,
  gridAndGuides: undefined,
};

/** The checks of a page's report: `null` clears them, and a report of any other form gives `undefined`. */
export function gridAndGuidesReport(report: unknown): GridAndGuidesChecks | null | undefined {
  if (report === null) return null;
  if (typeof report !== 'object') return undefined;
  const given = report as Record<string, unknown>;
  const commands = Object.keys(gridAndGuidesCommands) as (keyof GridAndGuidesChecks)[];
  if (commands.some(command => typeof given[command] !== 'boolean')) return undefined;
  return Object.fromEntries(commands.map(command => [command, given[command]])) as GridAndGuidesChecks;
}
