// The files that a workbook reads, as the pane of linked files shows them: workbooks that formulas name, and texts that
// filled its cells.
import type { DocumentLink, LinkEditor } from '#pages/shared/links/link-editor.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';

const mostNamed = 5;

function readText(reads: readonly string[]): string {
  const named = reads.slice(0, mostNamed).join(', ');
  if (reads.length === 0) return tr('No formula reads it any more.');
  return reads.length > mostNamed
    ? tr('Formulas read {cells} and more.', { cells: named })
    : tr('Formulas read {cells}.', { cells: named });
}

/** A link's id is its number in formulas, that of a text its part. */
const numberOf = ({ id }: DocumentLink): number => (/^\d+$/.test(id) ? Number(id) : 0);

export const sheetLinks = (view: SheetView): LinkEditor => ({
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
      ...files.map(({ number, target, reads }) => ({ id: String(number), target, what: readText(reads) })),
      ...texts.map(({ part, path }) => ({
        id: part,
        target: path,
        what: tr('Cells were filled from it. Refresh All fills them again.'),
        isFixed: true,
      })),
    ];
  },
  update: links =>
    view.client.run(
      'updateLinkedFiles',
      links.map(([link, { bytes }]) => ({ number: numberOf(link), bytes })),
    ),
  async lead(links, { address, bytes }) {
    const [number] = links.map(numberOf).filter(Boolean);
    return number ? view.client.run('leadLinkedFile', { number, address, bytes }) : [];
  },
  async break(links) {
    const numbers = links.map(numberOf).filter(Boolean);
    const texts = links.filter(link => !numberOf(link)).map(({ id }) => id);
    const left = await view.client.run('breakLinks', numbers, texts);
    return left.length > 0 ? [tr('Charts or rules of cells still read this file.')] : [];
  },
});
