// The part that lists a deck's own table styles.
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import type { PptxBuilder } from './pptx-builder.ts';

const type = 'application/vnd.openxmlformats-officedocument.presentationml.tableStyles+xml';
const empty =
  '<a:tblStyleLst xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" def="{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}"/>';

/** Its path; a deck without a list gets an empty one. */
export function tableStyleList({ parts, presentationPartPath }: PptxBuilder): string {
  return changeDeckParts(parts, staged => {
    const main = presentationPartPath.slice(1);
    const known = staged.related(main, 'tableStyles');
    if (known !== undefined) return `/${known}`;
    const made = staged.add(`${main.slice(0, main.lastIndexOf('/') + 1)}tableStyles.xml`, empty, type);
    staged.relate(main, 'tableStyles', made);
    return `/${made}`;
  });
}
