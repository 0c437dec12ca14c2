// Asks how large slides are to be.
import { Button, Field, Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { lengthText, readLength } from '#pages/shared/settings/lengths.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { fitsTexts } from '#pages/slides/typing/text-target.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';

/** In points. */
export function setSlideSize(view: SlideRooms, width: number, height: number): Promise<void> {
  // The fitting of texts goes along as `completedBy` of this edit, so callers needn't ask for it
  // themselves.
  return view.edit([{ type: 'presentation.slideSize', slideIndex: 0, width, height }], {
    completedBy: fitsTexts(view),
  });
}

/** What stood upright lies, and the other way round. */
function turnNotes(
  view: SlideRooms,
  { width, height }: { readonly width: number; readonly height: number },
): Promise<void> {
  // EMUs are whole numbers, while a length in points may have a fraction. 540 points become
  // 6858000.
  const emu = (points: number) => Math.round(points * emuPerPoint);
  // The swap is the whole turn: 540 by 720 is sent as 720 by 540. It works the same in both
  // directions, so it may be called only when the orientation is really to change.
  return view.edit([{ type: 'presentation.notesSize', slideIndex: 0, cx: emu(height), cy: emu(width) }]);
}

export function openSizeDialog(view: SlideRooms): void {
  view.openDialog(() => <SizeDialog view={view} />);
}

/** From one to 56 inches. */
const isPossible = (length: number | undefined): length is number =>
  length !== undefined && length >= 72 && length <= 4032;

function SizeDialog({ view }: { readonly view: SlideRooms }) {
  const { dimensions } = view.deck;
  const [width, setWidth] = useState(lengthText(dimensions.width));
  const [height, setHeight] = useState(lengthText(dimensions.height));
  // Both texts are read again on each render. One that can't be read gives undefined, which
  // `isPossible` refuses along with lengths out of range.
  const [across, down] = [readLength(width), readLength(height)];
  // A deck that states no notes size counts as 540 by 720. Square pages count as portrait too,
  // since the comparison below is strict.
  const notes = view.deck.notesSize ?? { width: 540, height: 720 };
  const lying = notes.width > notes.height ? 'landscape' : 'portrait';
  const [pages, setPages] = useState<string>(lying);
  const agree = async () => {
    // The texts are compared instead of the lengths, so fields left as they were send no size,
    // even if the text is less exact than the deck's own value. The `!` below relies on `valid`,
    // which asks for two readable lengths.
    if (width !== lengthText(dimensions.width) || height !== lengthText(dimensions.height))
      await setSlideSize(view, across!, down!);
    // The notes are turned only after the edit of the slide size has ended, and only if the choice
    // differs from how they lay when this was rendered.
    if (pages !== lying) await turnNotes(view, notes);
  };
  // The texts change places as they were typed, so even one that can't be read yet survives the
  // turn. Both setters use the values of this render, which is why no helper variable is needed.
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
      agree={agree}
    >
      <Field label={tr('Width')}>
        <Input autoFocus value={width} onChange={(_, { value }) => setWidth(value)} />
      </Field>
      <Field label={tr('Height')}>
        <Input value={height} onChange={(_, { value }) => setHeight(value)} />
      </Field>
      <Button onClick={turn}>{tr('Turn the Page')}</Button>
      <Field label={tr('Notes and Handouts')}>
        <Select value={pages} onChange={(_, { value }) => setPages(value)}>
          <option value="portrait">{tr('Portrait')}</option>
          <option value="landscape">{tr('Landscape')}</option>
        </Select>
      </Field>
    </AskedDialog>
  );
}
