// Asks for the color of a sheet's tab.
import { Button } from '@fluentui/react-components';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import { ColorChoices } from '#pages/shared/pickers/color-choices.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { fixedThemeColors } from '#pages/sheet/view/theme-colors.ts';
import { tr } from '#types/tr.ts';

/** One click on a color chooses it. */
export function openTabColor(view: SheetEditor, now: string | undefined, take: (color: string) => void) {
  // Cancel and the frame's own closing both end here, without a call of `take`.
  const close = () => view.openDialog(undefined);
  // The dialog closes first: closing clears whatever dialog is open, so after `take` it would also
  // remove one that `take` had opened. The color goes on just as `ColorChoices` gives it.
  const choose = (color: string) => {
    close();
    take(color);
  };
  view.openDialog(() => (
    <DialogFrame
      title={tr('Tab Color')}
      width={300}
      look="dialog-colors"
      close={close}
      actions={<Button onClick={close}>{tr('Cancel')}</Button>}
    >
      <div className="color-choices">
        <ColorChoices value={now} theme={fixedThemeColors(view.sheet?.theme ?? [])} take={choose} />
      </div>
    </DialogFrame>
  ));
}
