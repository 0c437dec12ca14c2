// What can be put on a slide.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import { galleryShape, usualSizeOf } from '#pages/shared/objects/shape-gallery.ts';
import { pickPictureFile, pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import type { ArmedShape } from '#pages/slides/shapes/drawing.ts';
import {
  changePicture,
  insertPictures,
  insertTable,
  readPicture,
} from '#pages/slides/shapes/insert-content.ts';
import { followLink } from '#pages/slides/shapes/pointer/links.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { tr } from '#types/tr.ts';
import { editable } from './command-list.ts';
import { openFooterDialog } from './deck/footer-dialog.tsx';
import { openLinkDialog } from './link-dialog.ts';

/** A shape of the gallery that waits for its place. */
function armed(name: string): ArmedShape | undefined {
  // A name that the gallery doesn't have gives undefined, and `insert.shape` passes that on to
  // `arm` as it is.
  const found = galleryShape(name);
  if (!found) return undefined;
  const { label, preset: autoShapeType, ratio, arrows: outline } = found;
  // A gallery entry without a ratio is treated as a line. One with arrows brings them along as its
  // outline; for others the key is left out.
  const shapeType = ratio === undefined ? 'LINE' : 'AUTO_SHAPE';
  const shape = { shapeType, autoShapeType, ...(outline && { outline }) } as const;
  return { name: label, shape, usual: usualSizeOf(found) };
}

/**
 * Puts nothing on the slide yet: the box waits in `drawing` together with its usual size of 90 by
 * 30.
 */
const armTextBox = (view: SlideTools) =>
  view.drawing.arm({
    name: tr('Text Box'),
    shape: { shapeType: 'TEXT_BOX', autoSize: 'SHAPE_TO_FIT_TEXT' },
    usual: { width: 90, height: 30 },
    opensText: true,
  });

function insertEmptyTable(view: SlideTools, size = '5x3'): Promise<void> {
  // The size is columns before rows, so '5x3' is five wide and three high. A missing part counts
  // as 1: '4' gives four columns in a single row.
  const [columns = 1, rows = 1] = size.split('x').map(Number);
  const row = Array.from({ length: columns }, () => '');
  // All rows are the same array object, so whoever takes them must not write into one: the change
  // would show in every row.
  return insertTable(
    view,
    Array.from({ length: rows }, () => row),
    { opensText: true },
  );
}

export const insertCommands = commandTable(editable, [
  { id: 'insert.textBox', label: tr('Text Box'), icon: 'Textbox', run: ({ view }) => armTextBox(view) },
  {
    id: 'insert.shape',
    label: tr('Shapes'),
    icon: 'Shapes',
    // Without a name it is the rectangle that waits to be drawn.
    run: ({ view }, name = 'rect') => view.drawing.arm(armed(name)),
  },
  {
    id: 'insert.link',
    label: tr('Link…'),
    icon: 'Link',
    shortcut: 'Mod+K',
    // A link belongs to what is selected, so at least one object is needed. The command for
    // pointing has the same condition.
    now: ({ view, enabled }) => ({ enabled: enabled && view.selected.length > 0 }),
    run: ({ view }) => openLinkDialog(view, 'click'),
  },
  {
    id: 'insert.hoverLink',
    label: tr('Link on Pointing…'),
    icon: 'CursorHover',
    now: ({ view, enabled }) => ({ enabled: enabled && view.selected.length > 0 }),
    run: ({ view }) => openLinkDialog(view, 'hover'),
  },
  {
    id: 'insert.footer',
    label: tr('Header and Footer…'),
    icon: 'DocumentFooter',
    now: ({ view, enabled }) => ({ enabled: enabled && !view.showsMasters }),
    run: ({ view }) => openFooterDialog(view),
  },
  {
    id: 'insert.picture',
    label: tr('Pictures…'),
    icon: 'ImageAdd',
    // The insertion is a callback for the pictures that were picked and read.
    run: ({ view }) => pickPictures(readPicture, pictures => insertPictures(view, pictures)),
  },
  {
    id: 'insert.table',
    label: tr('Table'),
    icon: 'Table',
    // A menu may run this without a size, and the default of `insertEmptyTable` then applies.
    run: ({ view }, size) => insertEmptyTable(view, size),
  },
]);

/**
 * The facts exist only while the pointer has a link, so `run` can rely on `link` and needn't check
 * it.
 */
export const pointedLinkCommands = commandTable(
  (view: SlideTools) => (view.pointer.link ? { view, link: view.pointer.link } : undefined),
  [
    {
      id: 'link.open',
      label: tr('Open Link'),
      icon: 'Open',
      run: ({ view, link }) => followLink(view, link),
    },
  ],
);

export const changePictureCommands = commandTable(
  (view: SlideTools) => {
    const [shape, ...others] = view.selected;
    // Films and sounds are `p:pic` elements too, so the tag alone isn't enough and `media` has to
    // be absent. A second selected object rules the command out, as one file replaces one picture.
    const isPicture = shape?.elementTag === 'p:pic' && !shape.media && others.length === 0;
    return isPicture ? { view, enabled: !view.readOnly } : undefined;
  },
  [
    {
      id: 'picture.change',
      label: tr('Change Picture…'),
      icon: 'ImageEdit',
      async run({ view }) {
        const file = await pickPictureFile();
        // Without a file the picture stays as it is, and no edit is made.
        if (file) await changePicture(view, file);
      },
    },
  ],
);
