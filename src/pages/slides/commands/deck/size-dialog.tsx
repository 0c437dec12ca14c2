// Asks how large slides are to be.
import { Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { readLength, shownLength } from '#pages/slides/panes/measures.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';

/** In points. */
export function setSlideSize(view: SlidesView, width: number, height: number): void {
  void view.edit(tr('Slide Size'), [
    { type: 'presentation.slideSize', slideIndex: 0, unit: 'pt', width, height },
  ]);
}

export function openSizeDialog(view: SlidesView): void {
  view.openDialog(() => <SizeDialog view={view} />);
}

/** From one to 56 inches, in pixels. */
const isPossible = (length: number | undefined): length is number =>
  length !== undefined && length >= 96 && length <= 5376;

function SizeDialog({ view }: { readonly view: SlidesView }) {
  const { dimensions } = view.deck;
  const [width, setWidth] = useState(shownLength(dimensions.width));
  const [height, setHeight] = useState(shownLength(dimensions.height));
  const [across, down] = [readLength(width), readLength(height)];
  const turn = () => {
    setWidth(height);
    setHeight(width);
  };
  return (
    <AskedDialog
      view={view}
      title={tr('Slide Size')}
      width={360}
      valid={isPossible(across) && isPossible(down)}
      agree={() => setSlideSize(view, across! * pointsPerPixel, down! * pointsPerPixel)}
      others={
        <button type="button" className="ribbon-button" onClick={turn}>
          {tr('Turn the Page')}
        </button>
      }
    >
      <Field label={tr('Width')}>
        <Input autoFocus value={width} onChange={(_, { value }) => setWidth(value)} />
      </Field>
      <Field label={tr('Height')}>
        <Input value={height} onChange={(_, { value }) => setHeight(value)} />
      </Field>
    </AskedDialog>
  );
}
