// The files that a workbook reads, as the pane of linked files shows them: workbooks that formulas name, and texts that
// filled its cells.
import type { DocumentLink, LinkEditor } from '#pages/shared/links/link-editor.ts';
import type { LinkKey } from '#pages/sheet/formulas/links/link-actions.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Keeps the line short: five cells are named in full, and with seven the first five are followed
 * by "and more".
 */
const mostNamed = 5;

function readText(reads: readonly string[]): string {
  const named = reads.slice(0, mostNamed).join(', ');
  if (reads.length === 0) return tr('No formula reads it any more.');
  return reads.length > mostNamed
    ? tr('Formulas read {cells} and more.', { cells: named })
    : tr('Formulas read {cells}.', { cells: named });
}

/** Texts are told apart by their parts. */
const textMark = 'text ';
/**
 * Undoes what `links` does to the keys: "12" becomes the number 12 again, other ids stay text, and
 * a filled text gives undefined because it has no key among the linked workbooks.
 */
const linkOf = ({ id }: DocumentLink): LinkKey | undefined =>
  id.startsWith(textMark) ? undefined : /^\d+$/.test(id) ? Number(id) : id;

export const sheetLinks = (view: SheetEditor): LinkEditor => ({
  // Getters, so that the pane reads the current state of the view and not the one from when this
  // object was made.
  get docId() {
    return view.docId;
  },
  get readOnly() {
    return view.readOnly;
  },
  async links() {
    const files = await view.client.run('linkedFiles');
    const texts = await view.client.run('filesToRefresh', 'all');
    return [
      ...files.map(({ link, target, reads }) => ({ id: String(link), target, what: readText(reads) })),
      ...texts.map(({ part, path }) => ({
        id: textMark + part,
        target: path,
        what: tr('Cells were filled from it. Refresh All fills them again.'),
        isFixed: true,
      })),
    ];
  },
  // Meant for linked workbooks only, since the id of a text yields no key to send.
  update: links =>
    view.client.run(
      'updateLinkedFiles',
      links.map(([link, { bytes }]) => ({ link: linkOf(link)!, bytes })),
    ),
  async lead(links, { address, bytes }) {
    // Drops the texts and takes the first workbook that is left. With texts alone nothing is sent
    // and the result is empty.
    const [link] = links.flatMap(each => linkOf(each) ?? []);
    return link ? view.client.run('leadLinkedFile', { link, address, bytes }) : [];
  },
  async break(links) {
    const files = links.flatMap(each => linkOf(each) ?? []);
    // Cutting off the mark gives back the part by which the client knows the text.
    const texts = links.filter(each => !linkOf(each)).map(({ id }) => id.slice(textMark.length));
    const left = await view.client.run('breakLinks', files, texts);
    // However many links are left, they give one message.
    return left.length > 0 ? [tr('Charts or rules of cells still read this file.')] : [];
  },
});
