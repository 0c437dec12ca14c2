// What the frame shows of a view that is still being made.
import type { DocumentViewState } from '#pages/workbench/document-view.ts';

export const openingState: DocumentViewState = {
  commands: new Map(),
  ribbon: [],
  status: [],
  editGeneration: 0,
  unsaved: false,
  panes: [],
};
