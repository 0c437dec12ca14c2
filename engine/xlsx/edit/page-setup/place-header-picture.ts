// Puts a picture into a part of a header or footer, or takes it out. The text has a code where it stands.
import { escapeXml } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';
import { editOlderDrawing, type OlderDrawing } from '#xlsx/edit/older-shapes/older-drawing.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import {
  type HeaderCode,
  type HeaderKind,
  type HeaderVariant,
  joinHeaderFooter,
  type Section,
  splitHeaderFooter,
} from '#xlsx/print/headers/header-codes.ts';
import { pictureKey } from '#xlsx/print/headers/header-pictures.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { elementChildren, findDescendants, keepChildren, type RawElement } from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { updatePageSetup } from './update-page-setup.ts';

export interface NewHeaderPicture {
  readonly bytes: Uint8Array;
  /** Such as `image/png`. */
  readonly type: string;
  /** In points. */
  readonly width: number;
  readonly height: number;
}

const frameType = {
  id: '_x0000_t75',
  markup:
    '<v:shapetype xmlns:v="v" xmlns:o="o" id="_x0000_t75" coordsize="21600,21600" o:spt="75" o:preferrelative="t" path="m@4@5l@4@11@9@11@9@5xe" filled="f" stroked="f"><v:stroke joinstyle="miter"/><v:path o:extrusionok="f" gradientshapeok="t" o:connecttype="rect"/><o:lock v:ext="edit" aspectratio="t"/></v:shapetype>',
};

const code = '&G';

/** Without a picture, the one that stands there goes. */
export function placeHeaderPicture(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: HeaderCode,
  section: Section,
  picture?: NewHeaderPicture,
): void {
  const [, variant, kind] = /^(odd|even|first)(Header|Footer)$/.exec(name) as unknown as [
    string,
    HeaderVariant,
    HeaderKind,
  ];
  const key = pictureKey(section, kind, variant);
  editor.transact(picture ? tr('Insert Header Picture') : tr('Remove Header Picture'), () => {
    editOlderDrawing(
      editor,
      ref,
      (drawing, parts) => replaceShape(drawing, parts, key, picture),
      'legacyDrawingHF',
    );
    const texts = splitHeaderFooter(readPageSetup(editor.book, editor.sheet(ref)).headerFooter[name]);
    const words = texts[section].replace(/&G/gi, '');
    const text = joinHeaderFooter({ ...texts, [section]: picture ? words + code : words });
    updatePageSetup(editor, ref, { headerFooter: { [name]: text } });
  });
}

function replaceShape(
  drawing: OlderDrawing,
  parts: WorkbookParts,
  key: string,
  picture: NewHeaderPicture | undefined,
): void {
  if (!drawing.exists && !picture) return;
  const { root } = drawing;
  keepChildren(root, each => each.attrs.get('id')?.toUpperCase() !== key);
  if (picture) {
    const extension = picture.type.replace(/^image\/(?:x-)?/, '');
    const media = parts.add(`xl/media/image1.${extension}`, picture.bytes, picture.type);
    drawing.ensureShapeType(frameType.id, frameType.markup);
    const link = parts.relate(drawing.part, 'image', media);
    root.children.push(shapeOf(key, drawing.numbers.next(), link, picture));
  }
  dropUnused(drawing, parts);
}

const shapeOf = (
  key: string,
  number: number,
  link: string,
  { width, height }: NewHeaderPicture,
): RawElement => {
  const style = `position:absolute;margin-left:0;margin-top:0;width:${Math.round(width)}pt;height:${Math.round(height)}pt;z-index:1`;
  const shape = parseFragment(
    `<v:shape xmlns:v="v" xmlns:o="o" id="${key}" o:spid="_x0000_s${number}" type="#_x0000_t75" style="${style}"><v:imagedata o:relid="${link}" o:title="${escapeXml(tr('Picture'))}"/><o:lock v:ext="edit" rotation="t"/></v:shape>`,
  );
  for (const prefix of ['v', 'o']) shape.attrs.delete(`xmlns:${prefix}`);
  return shape;
};

/** Links to pictures that no shape names any more. */
function dropUnused({ part, root }: OlderDrawing, parts: WorkbookParts): void {
  const named = new Set(
    elementChildren(root)
      .flatMap(shape => findDescendants(shape, 'imagedata'))
      .flatMap(({ attrs }) => [...attrs.values()]),
  );
  const unused = parts.relationships(part).filter(({ id }) => !named.has(id));
  parts.unlink(part, new Set(unused.map(({ id }) => id)));
}
