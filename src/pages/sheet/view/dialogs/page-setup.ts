// Opens the page setup of the sheet in front.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import { changedSetup, pageSetupTabs } from './page-setup-form.ts';

export async function openPageSetup(view: SheetView, closed: () => void = () => {}): Promise<void> {
  const asked = await view.client.run('pageSetupToAsk');
  const asking = {
    host: view.host,
    openDialog(dialog: Parameters<SheetView['openDialog']>[0]) {
      view.openDialog(dialog);
      // The edit goes to the sheet as the dialog closes: what follows sees it.
      if (!dialog) queueMicrotask(closed);
    },
  };
  openForm(asking, tr('Page Setup'), pageSetupTabs(asked), async changed => {
    if (Object.keys(changed).length === 0) return;
    await view.client.edit({ op: 'set_up_page', ...changedSetup(asked, changed) });
  });
}

/** From the preview, which then shows the pages anew. */
export async function openPageSetupOfPreview(view: SheetView): Promise<void> {
  const { output } = view;
  const { kind } = output.state();
  output.close();
  await openPageSetup(view, () => void output.open(kind));
}
