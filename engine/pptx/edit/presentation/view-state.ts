// Writes how the presentation was last looked at, where other programs take up again.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { Scale } from '#pptx/deck-model/deck.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { settingsPart } from './settings-part.ts';

export interface ViewState {
  /** Such as `sldView` or `sldSorterView`. */
  readonly lastView?: string;
  /** Shares of the window, in thousandths of a percent. */
  readonly restoredLeft?: number;
  readonly restoredTop?: number;
  /** `fit`: the slide fills the window. */
  readonly slideScale?: Scale | 'fit';
  readonly sorterScale?: Scale;
  /** In EMU. */
  readonly gridSpacing?: { readonly cx: number; readonly cy: number };
  readonly snapToGrid?: boolean;
}

export function setViewState(scope: EditScope, state: ViewState): void {
  const { lastView, slideScale, sorterScale, gridSpacing, snapToGrid } = state;
  editPart(scope, settingsPart(scope, 'viewProps'), root => {
    if (lastView === 'sldView') removeAttribute(root, 'lastView');
    else if (lastView !== undefined) setAttribute(root, 'lastView', lastView);
    if (state.restoredLeft !== undefined || state.restoredTop !== undefined) writePanes(root, state);
    if (slideScale) {
      const slides = ensure(ensure(root, 'p:slideViewPr'), 'p:cSldViewPr');
      if (slideScale !== 'fit' || !first(slides, 'cViewPr'))
        setScale(slides, slideScale === 'fit' ? { n: 1, d: 1 } : slideScale);
      if (slideScale === 'fit') setAttribute(first(slides, 'cViewPr')!, 'varScale', '1');
    }
    if (lastView === 'sldSorterView' && !first(root, 'sorterViewPr'))
      setScale(ensure(root, 'p:sorterViewPr'), { n: 1, d: 1 });
    if (sorterScale) setScale(ensure(root, 'p:sorterViewPr'), sorterScale);
    if (snapToGrid !== undefined) {
      const slides = ensure(ensure(root, 'p:slideViewPr'), 'p:cSldViewPr');
      // A view has to say how large it was: as large as the window, unless somebody chose otherwise.
      if (!first(slides, 'cViewPr')) {
        setScale(slides, { n: 1, d: 1 });
        setAttribute(first(slides, 'cViewPr')!, 'varScale', '1');
      }
      setAttribute(slides, 'snapToGrid', snapToGrid ? '1' : '0');
    }
    if (gridSpacing) {
      const { cx, cy } = gridSpacing;
      setChild(opened(root), create('p:gridSpacing', { cx: Math.round(cx), cy: Math.round(cy) }));
    }
  });
}

const usualPanes = { restoredLeft: 15_620, restoredTop: 94_660 };

/** Files tell of both panes or of none. */
function writePanes(root: LosslessNode, state: ViewState): void {
  const normal = ensure(root, 'p:normalViewPr');
  for (const [name, usual] of Object.entries(usualPanes)) {
    const size = state[name as keyof typeof usualPanes] ?? (first(normal, name) ? undefined : usual);
    if (size !== undefined) setAttribute(ensure(normal, `p:${name}`), 'sz', String(Math.round(size)));
  }
}

/** A zoom that was chosen doesn't follow the window. */
function setScale(view: LosslessNode, { n, d }: Scale): void {
  const common = ensure(view, 'p:cViewPr');
  removeAttribute(common, 'varScale');
  const sides = ['a:sx', 'a:sy'].map(name => create(name, { n: Math.round(n), d: Math.round(d) }));
  setChild(opened(common), create('p:scale', {}, sides));
  if (!first(common, 'origin')) setChild(common, create('p:origin', { x: 0, y: 0 }));
}
