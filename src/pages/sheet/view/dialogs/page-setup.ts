// Opens the page setup of the sheet in front.
import type { FormTab, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { changedSetup, chartSetupTabs, pageSetupTabs } from './page-setup-form.ts';

export async function openPageSetup(view: SheetEditor, closed: () => void = () => {}): Promise<void> {
  const { client, host } = view;
  const asking = {
    host,
    openDialog(dialog: Parameters<SheetEditor['openDialog']>[0]) {
      view.openDialog(dialog);
      // The edit goes to the sheet as the dialog closes: what follows sees it.
      if (!dialog) queueMicrotask(closed);
    },
  };
  const open = (tabs: readonly FormTab[], take: (changed: FormValues) => unknown) =>
    openForm(asking, tr('Page Setup'), tabs, changed => Object.keys(changed).length > 0 && take(changed));
  if (view.sheet?.showsChart) {
    const asked = await client.run('chartSetupToAsk');
    open(chartSetupTabs(asked), changed => client.run('setUpChartSheet', changedSetup(asked, changed)));
  } else {
    const asked = await client.run('pageSetupToAsk');
    open(pageSetupTabs(asked), changed =>
      client.edit({ op: 'set_up_page', ...changedSetup(asked, changed) }),
    );
  }
}

/** From the preview, which then shows the pages anew. */
export async function openPageSetupOfPreview(view: SheetEditor): Promise<void> {
  const { output } = view;
  const { kind } = output.state();
  output.close();
  await openPageSetup(view, () => void output.open(kind));
}
