// Asks where a cell's link leads.
import { openLink } from '#pages/shared/dialogs/link-dialog.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';

/** Asks where the selected objects lead. */
export async function openObjectLink(view: SheetEditor): Promise<void> {
  const { client } = view;
  const { address = '', location = '', tip = '', isNew } = await client.run('objectLinkToAsk');
  // A location is shown only where the link has no address. The answer holds either `place` or
  // fields that go on as they are. One leading `#` or `=` is cut from a place, so `=Sheet2!A1` is
  // sent as `Sheet2!A1`. The last callback runs the same action without a link.
  openLink(
    view,
    { isNew, address, place: address ? '' : location, places: 'cells', tip },
    ({ to, tip: about }) =>
      client.run('linkSelected', {
        ...('place' in to ? { location: to.place.replace(/^[#=]/, '') } : to),
        ...(about && { tip: about }),
      }),
    () => client.run('linkSelected'),
  );
}

/**
 * Unlike `openObjectLink`, this sends edits and asks for the shown text too. Only a leading `#` is
 * cut from a place here.
 */
export async function openLinkDialog(view: SheetEditor): Promise<void> {
  const { address = '', location = '', text, tip = '', isNew } = await view.client.run('linkToAsk');
  openLink(
    view,
    { isNew, address, place: address ? '' : location, places: 'cells', text, tip },
    ({ to, text: shown, tip: about }) =>
      view.client.edit({
        op: 'set_link',
        ...('place' in to ? { location: to.place.replace(/^#/, '') } : to),
        ...(about && { tip: about }),
        text: shown,
      }),
    () => view.client.edit({ op: 'remove_links', withLook: true }),
  );
}
