// Pictures, shapes and text boxes: putting them in, and what can be done with the selected one.
import { endPictureRequest } from '#docx/edit/forms/picture-control.ts';
import { altTextOf, isDecorative, setAltText, setDecorative } from '#docx/edit/objects/alt-text.ts';
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { cropPicture } from '#docx/edit/objects/pictures/crop-picture.ts';
import { insertPicture, replacePicture } from '#docx/edit/objects/pictures/new-picture.ts';
import type { TextWrap } from '#docx/edit/objects/place/frame-changes.ts';
import { hideDrawing, showAllDrawings } from '#docx/edit/objects/place/hide-drawing.ts';
import { alignDrawing } from '#docx/edit/objects/place/move-drawing.ts';
import { wrapText } from '#docx/edit/objects/place/wrap-text.ts';
import { insertShape } from '#docx/edit/objects/shapes/new-shape.ts';
import { together } from '#docx/edit/session/together.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { chartCommands } from '#pages/charts/chart-commands.ts';
import { command } from '#pages/shared/commands/command.ts';
import { alignSides } from '#pages/shared/commands/usual-choices.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { objectCommands as objectCommandsFor } from '#pages/shared/objects/object-commands.ts';
import { type GalleryShape, galleryShape, usualSizeOf } from '#pages/shared/objects/shape-gallery.ts';
import { newPicture, pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import { openObjectLayout } from '#pages/word/dialogs/object-layout.ts';
import { objectsOn, type ShownObject } from '#pages/word/objects/object-places.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { CommandArea } from './command-list.ts';

const wraps: readonly (readonly [TextWrap, string])[] = [
  ['inline', tr('In Line with Text')],
  ['square', tr('Square')],
  ['tight', tr('Tight')],
  ['through', tr('Through')],
  ['topAndBottom', tr('Top and Bottom')],
  ['behind', tr('Behind Text')],
  ['front', tr('In Front of Text')],
];

export const wrapCommands = [
  ...wraps.map(([wrap]) => `object.wrap.${wrap}`),
  '',
  'object.layout',
  'object.hide',
];

/** Puts pictures in one after the other; the last one is selected. */
export async function putPictures(view: WordView, pictures: readonly Blob[]): Promise<void> {
  for (const picture of pictures)
    insertAndSelect(view, tr('Insert Picture'), insertPicture(await newPicture(picture)));
}

export function insertAndSelect(view: WordView, name: string, run: Parameters<WordView['edit']>[1]): void {
  const { pages } = view.pages;
  const near = [view.caretPage, view.caretPage + 1].filter(page => page < pages.count);
  const known = new Set(near.flatMap(page => objectsOn(pages, page).map(({ id }) => id)));
  view.edit(name, run);
  view.objects.selectNew(known);
}

/** Asks for another picture in the place of the selected one. */
export async function changePicture(view: WordView): Promise<void> {
  const [picture] = await pickPictures(false);
  // The text may have moved on while the picture was read.
  const now = view.objects.place;
  if (picture && now)
    view.edit(tr('Change Picture'), together(replacePicture(now, picture), endPictureRequest));
}

/** A drawing that leaves the line stays where it is: this is its place from the column and its paragraph's top. */
function ownPlace(
  view: WordView,
  { frame, anchor }: ShownObject,
): { readonly x: number; readonly y: number } {
  const lines = pageLines(view.pages.pages.page(view.objects.page));
  const line = lines.find(({ placed }) => placed.paragraph.source.address === anchor.address);
  return line ? { x: Math.max(0, frame.x - line.x), y: Math.max(0, frame.y - line.y) } : { x: 0, y: 0 };
}

/** Asks what an object shows, for someone who can't see it; of a group's member only that. */
function openAltText(view: WordView, place: DrawingPlace, { member }: ShownObject): void {
  const { document } = view.session;
  const text = {
    id: 'text',
    label: tr('What this object shows, for someone who can’t see it'),
    kind: 'text',
    value: altTextOf(document, place),
    optional: true,
  } as const;
  const ornament = {
    id: 'ornament',
    label: tr('Mark as decorative'),
    kind: 'switch',
    value: isDecorative(document, place),
  } as const;
  const fields = member === undefined ? [text, ornament] : [text];
  openForm(view, tr('Alt Text'), [{ fields }], ({ text, ornament }) => {
    const changes = [
      ...(text === undefined ? [] : [setAltText(place, String(text))]),
      ...(ornament === undefined ? [] : [setDecorative(place, ornament === true)]),
    ];
    if (changes.length > 0) view.edit(tr('Alt Text'), together(...changes));
  });
}

/** A straight line lies level until somebody pulls its end. */
const isFlat = ({ preset }: GalleryShape) => preset === 'line' || preset === 'straightConnector1';

export const objectCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  const insert = [
    command(
      'insert.picture',
      tr('Pictures…'),
      async () => {
        for (const picture of await pickPictures(true))
          insertAndSelect(view, tr('Insert Picture'), insertPicture(picture));
      },
      { icon: 'ImageAdd', enabled },
    ),
    command(
      'insert.textBox',
      tr('Text Box'),
      () => {
        insertAndSelect(view, tr('Insert Text Box'), insertShape({ width: 180, height: 72 }));
        const { shown, page } = view.objects;
        // Whoever puts in a text box wants to write in it.
        if (shown) view.stories.openAt({ page, x: shown.frame.x + 10, y: shown.frame.y + 10 });
      },
      { icon: 'Textbox', enabled },
    ),
    command(
      'insert.shape',
      tr('Shapes'),
      name => {
        const shape = galleryShape(name || 'rect');
        if (!shape) return;
        const { width, height } = usualSizeOf(shape);
        const size = { width: width * pointsPerPixel, height: isFlat(shape) ? 0 : height * pointsPerPixel };
        insertAndSelect(view, tr('Insert Shape'), insertShape({ ...shape, ...size }));
      },
      { icon: 'Shapes', enabled },
    ),
  ];
  const insertOrShow = [
    ...objectCommandsFor(view.objects.charts),
    ...chartCommands(view.objects.charts),
    ...insert,
    command(
      'object.showAll',
      tr('Show Hidden Objects'),
      () => view.edit(tr('Show Objects'), showAllDrawings),
      { icon: 'Eye', enabled },
    ),
  ];
  const object = view.objects.shown;
  const place = view.objects.place;
  if (!object || !place) return insertOrShow;
  const { kind, member } = object;
  const inline = object.inline || member !== undefined;
  const canChange = enabled && kind !== 'group';
  const step = (
    id: string,
    label: string,
    run: () => Parameters<WordView['edit']>[1],
    more: { readonly icon?: string; readonly enabled?: boolean; readonly checked?: boolean } = {},
  ) => command(id, label, () => view.edit(label, run()), { enabled, ...more });
  const wrap: TextWrap = object.inline
    ? 'inline'
    : object.behindText
      ? 'behind'
      : object.model.wrap === 'none' || !object.model.wrap
        ? 'front'
        : object.model.wrap;
  return [
    ...insertOrShow,
    step('object.hide', tr('Hide Object'), () => hideDrawing(place), { enabled: enabled && !inline }),
    ...wraps.map(([each, label]) =>
      step(`object.wrap.${each}`, label, () => wrapText(place, each, ownPlace(view, object)), {
        enabled: enabled && member === undefined,
        checked: each === wrap,
      }),
    ),
    // Between the margins a single one stays aligned, also when these change.
    ...(view.objects.all.length === 1 && !inline
      ? alignSides.map(([side, label, icon]) =>
          step(`arrange.${side}`, label, () => alignDrawing(place, side), { icon }),
        )
      : []),
    command('object.crop', tr('Crop'), () => view.objects.toggleCrop(), {
      icon: 'Crop',
      enabled: canChange && kind === 'picture',
      checked: view.objects.crops,
    }),
    step(
      'object.uncrop',
      tr('Show Whole Picture'),
      () => cropPicture(place, { left: 0, top: 0, right: 0, bottom: 0 }),
      { enabled: canChange && kind === 'picture' },
    ),
    command('object.replace', tr('Change Picture…'), () => changePicture(view), {
      icon: 'ImageEdit',
      enabled: canChange && kind === 'picture',
    }),
    command('object.altText', tr('Alt Text…'), () => openAltText(view, place, object), {
      icon: 'ImageAltText',
      enabled,
    }),
    command('object.layout', tr('Layout Options…'), () => openObjectLayout(view, place), {
      icon: 'TextWrap',
      enabled: enabled && !inline,
    }),
  ];
};
