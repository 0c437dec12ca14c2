// Puts a picture into a part of a header or footer, or takes it out. The text has a code where it stands.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editOlderDrawing, type OlderDrawing } from '#xlsx/edit/older-shapes/older-drawing.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import {
  type HeaderCode,
  type HeaderKind,
  type HeaderVariant,
  joinHeaderFooter,
  type Section,
  splitHeaderFooter,
} from '#xlsx/print/headers/header-codes.ts';
import { type HeaderPicture, headerPictures, pictureKey } from '#xlsx/print/headers/header-pictures.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { ownHeaderDrawing } from './own-header-drawing.ts';
import { updatePageSetup } from './update-page-setup.ts';

/**
 * What `placeHeaderPicture` needs for a new picture: the bytes go into a media part, the type
 * decides its file extension, and the size goes into the style of the shape.
 */
export interface NewHeaderPicture {
  readonly bytes: Uint8Array;
  /** Such as `image/png`. */
  readonly type: string;
  /** In points. */
  readonly width: number;
  readonly height: number;
}

/**
 * `id` has to agree with the `type` that `shapeOf` writes into a shape. `replaceShape` makes sure
 * the drawing has this definition before it adds a shape that refers to it.
 */
const frameType = {
  id: '_x0000_t75',
  markup:
    '<v:shapetype xmlns:v="v" xmlns:o="o" id="_x0000_t75" coordsize="21600,21600" o:spt="75" o:preferrelative="t" path="m@4@5l@4@11@9@11@9@5xe" filled="f" stroked="f"><v:stroke joinstyle="miter"/><v:path o:extrusionok="f" gradientshapeok="t" o:connecttype="rect"/><o:lock v:ext="edit" aspectratio="t"/></v:shapetype>',
};

/**
 * Stands in the header text where the picture is printed. The shape in the drawing and this code
 * belong together, so `placeHeaderPicture` changes both.
 */
const code = '&G';

/** What is missing stays; lengths are points. */
export interface HeaderPictureChange {
  readonly width?: number;
  readonly height?: number;
  /** What its sides lose of the whole picture, in fractions. */
  readonly crop?: NonNullable<HeaderPicture['crop']>;
}

/**
 * Gives the id that a picture's shape has in the drawing, such as “LH” for the left part of
 * “oddHeader”. The cast relies on `name` being one of the six header codes; for another text the
 * match is `null` and the destructuring throws.
 */
function keyOf(name: HeaderCode, section: Section): string {
  const [, variant, kind] = /^(odd|even|first)(Header|Footer)$/.exec(name) as unknown as [
    string,
    HeaderVariant,
    HeaderKind,
  ];
  return pictureKey(section, kind, variant);
}

/** The pictures of a sheet's headers and footers by where they stand. */
export const headerPictureAt = (
  book: Workbook,
  sheet: Sheet,
  name: HeaderCode,
  section: Section,
): HeaderPicture | undefined => headerPictures(book, sheet).get(keyOf(name, section));

/** Changes the size of the picture that stands there, and what is cut away from it. */
export function formatHeaderPicture(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: HeaderCode,
  section: Section,
  { width, height, crop }: HeaderPictureChange,
): void {
  // The limits come from the sheet's own paper, and the checks of size and crop run before the
  // transaction, so a refused value changes nothing.
  const { paper } = readPageSetup(editor.book, editor.sheet(ref));
  // A missing length passes, as it means no change. A given one may be from 1 point up to the
  // paper's side, both included.
  const fits = (length: number | undefined, most: number) =>
    length === undefined || (length >= 1 && length <= most);
  if (!fits(width, paper.width) || !fits(height, paper.height))
    throw new UserFacingError(tr('The picture has to be smaller than the paper, and larger than nothing.'));
  // The shares of opposite sides count together: 0.25 on the left and 0.75 on the right make 1 and
  // are refused, though each would do alone.
  if (crop && (crop.left + crop.right >= 1 || crop.top + crop.bottom >= 1))
    throw new UserFacingError(tr('Nothing would be left of the picture.'));
  editor.transact(tr('Format Header Picture'), () => {
    // Runs on the parsed drawing when `editOlderDrawing` calls it. Ids are compared in capitals,
    // because a file may write them in another case than `keyOf` does.
    const change = ({ root }: OlderDrawing) => {
      const shape = elements(root).find(
        each => attribute(each, 'id')?.toUpperCase() === keyOf(name, section),
      );
      if (!shape) throw new UserFacingError(tr('There is no picture in this part.'));
      // Width and height are set one after the other on the same style text, and `withLength`
      // passes it through when a length is missing.
      const style = withLength(withLength(attribute(shape, 'style') ?? '', 'width', width), 'height', height);
      setAttribute(shape, 'style', style);
      const [image] = walk(shape, 'imagedata');
      for (const [side, share] of Object.entries(crop ?? {})) {
        if (share > 0)
          if (image) setAttribute(image, `crop${side}`, `${Math.round(share * 65_536)}f`);
          else removeAttribute(image, `crop${side}`);
      }
    };
    // Has to come before the edit: sheets may share one drawing part, and a change in it would
    // otherwise show on the other sheets too.
    ownHeaderDrawing(editor, ref);
    editOlderDrawing(editor, ref, change, 'legacyDrawingHF');
  });
}

/** The style with another value of one declaration; all others stay as they are written. */
function withLength(style: string, name: string, points: number | undefined): string {
  if (points === undefined) return style;
  // The name has to follow the start or a semicolon, so “width” isn't found inside a longer name
  // such as “border-width”. The group keeps the start of the declaration as it is written.
  const declaration = new RegExp(`((?:^|;)\\s*${name}\\s*:\\s*)[^;]*`, 'i');
  // Rounded to hundredths of a point, so 80.456 becomes “80.46pt”.
  const value = `${Math.round(points * 100) / 100}pt`;
  // For 80 points the replacement reads `$180pt`. JavaScript takes that as group 1 followed by
  // “80pt” since the pattern has no group 18, so the number of groups matters here. A style
  // without the declaration gets it at the end, after exactly one semicolon: “position:absolute”
  // becomes “position:absolute;width:80pt”.
  return declaration.test(style)
    ? style.replace(declaration, `$1${value}`)
    : `${style.replace(/;?\s*$/, ';')}${name}:${value}`;
}

/** Without a picture, the one that stands there goes. */
export function placeHeaderPicture(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: HeaderCode,
  section: Section,
  picture?: NewHeaderPicture,
): void {
  const key = keyOf(name, section);
  editor.transact(picture ? tr('Insert Header Picture') : tr('Remove Header Picture'), () => {
    // The sheet gets a drawing of its own first, so that replacing the shape doesn't touch a sheet
    // that shared it.
    ownHeaderDrawing(editor, ref);
    editOlderDrawing(
      editor,
      ref,
      (drawing, parts) => replaceShape(drawing, parts, key, picture),
      'legacyDrawingHF',
    );
    const texts = splitHeaderFooter(readPageSetup(editor.book, editor.sheet(ref)).headerFooter[name]);
    // Old codes go in either case, also when a new picture comes, so that the part has one code at
    // most. “Plan&G” with another picture gives “Plan&G” again, not two codes.
    const words = texts[section].replace(/&G/gi, '');
    // The other two parts are joined back as they were split; the code goes behind the words of
    // this part.
    const text = joinHeaderFooter({ ...texts, [section]: picture ? words + code : words });
    updatePageSetup(editor, ref, { headerFooter: { [name]: text } });
  });
}

/**
 * Takes the shape with this key out of the drawing, adds the new one if there is a picture, and
 * then cleans up the links. Removing and replacing share this path.
 */
function replaceShape(
  drawing: OlderDrawing,
  parts: WorkbookParts,
  key: string,
  picture: NewHeaderPicture | undefined,
): void {
  // Taking a picture out of a sheet without a drawing has nothing to do and must not add parts.
  if (!drawing.exists && !picture) return;
  const { root } = drawing;
  // The old shape goes in both cases, so that a key names one shape at most.
  keepChildren(root, each => attribute(each, 'id')?.toUpperCase() !== key);
  if (picture) {
    // “image/png” gives “png”, and “image/x-emf” gives “emf”.
    const extension = picture.type.replace(/^image\/(?:x-)?/, '');
    const media = parts.add(`xl/media/image1.${extension}`, picture.bytes, picture.type);
    drawing.ensureShapeType(frameType.id, frameType.markup);
    // The link is made from the path that `parts.add` returns, not from the one that was asked
    // for.
    const link = parts.relate(drawing.part, 'image', media);
    root.children.push(shapeOf(key, drawing.numbers.next(), link, picture));
  }
  // Has to come last: a link that no shape names is dropped, and the new one is named only once
  // its shape stands in the root.
  dropUnused(drawing, parts);
}

const shapeOf = (
  key: string,
  number: number,
  link: string,
  { width, height }: NewHeaderPicture,
): LosslessNode => {
  // A new picture gets whole points, so 40.6 becomes 41pt, while `withLength` keeps two decimals
  // when the size is changed later.
  const style = `position:absolute;margin-left:0;margin-top:0;width:${Math.round(width)}pt;height:${Math.round(height)}pt;z-index:1`;
  const shape = parseElement(
    `<v:shape xmlns:v="v" xmlns:o="o" id="${key}" o:spid="_x0000_s${number}" type="#_x0000_t75" style="${style}"><v:imagedata o:relid="${link}" o:title="${escapeXml(tr('Picture'))}"/><o:lock v:ext="edit" rotation="t"/></v:shape>`,
  );
  // The prefixes were declared just so that the fragment could be parsed alone. Inside the drawing
  // they have to mean what its root declares.
  for (const prefix of ['v', 'o']) removeAttribute(shape, `xmlns:${prefix}`);
  return shape;
};

/** Links to pictures that no shape names any more. */
function dropUnused({ part, root }: OlderDrawing, parts: WorkbookParts): void {
  // Gathers the values of all attributes of the images, not of one attribute by name, so a link
  // counts as used whichever attribute holds it.
  const named = new Set(
    elements(root)
      .flatMap(shape => walk(shape, 'imagedata'))
      .flatMap(each => attributeEntries(each).map(([, value]) => value)),
  );
  const unused = parts.relationships(part).filter(({ id }) => !named.has(id));
  parts.unlink(part, new Set(unused.map(({ id }) => id)));
}
