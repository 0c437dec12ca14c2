// The panes beside a presentation, and which of them are open.
import type { Pane } from '#pages/shared/document-view.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import { FormatPane } from './format-pane.tsx';
import { SelectionPane } from './selection-pane.tsx';

/**
 * Keeps which panes are open and gives them out as a list. The view is told after each toggle,
 * once the new list is in place, so whoever reads `shown` then gets the present state.
 */
export type PaneId = 'format' | 'selection';

export class SidePanes {
  readonly #all: readonly (Pane & { readonly id: PaneId })[];
  readonly #open = new Set<PaneId>();
  readonly #changed: () => void;
  #shown: readonly Pane[] = [];

  constructor(view: SlidesView) {
    this.#changed = () => view.changed();
    this.#all = [
      {
        id: 'format',
        title: tr('Format Shape'),
        side: 'right',
        body: () => <FormatPane view={view} />,
      },
      {
        id: 'selection',
        title: tr('Selection'),
        side: 'right',
        body: () => <SelectionPane view={view} />,
      },
    ];
  }

  /** The same list until another pane opens or closes. */
  get shown(): readonly Pane[] {
    return this.#shown;
  }

  isOpen(id: PaneId): boolean {
    return this.#open.has(id);
  }

  toggle(id: PaneId): void {
    if (!this.#open.delete(id)) this.#open.add(id);
    // Filtering the full list keeps its order, whichever pane was opened first. A new array is
    // made only here, so comparing `shown` by identity is enough to notice a change.
    this.#shown = this.#all.filter(pane => this.#open.has(pane.id));
    this.#changed();
  }
}
