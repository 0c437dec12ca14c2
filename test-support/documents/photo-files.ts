// Documents of each kind that show photos, one below the other, or one on each slide.
import {
  contentTypes,
  type Parts,
  relationships,
  sheetFile,
  slideFile,
  wordFile,
} from '#test-support/office-file.ts';

const drawingNamespaces =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
const pictureUri = 'http://schemas.openxmlformats.org/drawingml/2006/picture';
const frame = (width: number, height: number) =>
  `<a:xfrm><a:off x="0" y="0"/><a:ext cx="${width}" cy="${height}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`;
/**
 * In English Metric Units, 360,000 to the centimetre: 15 cm by 10 cm.
 */
const [width, height] = [5_400_000, 3_600_000];

export type PhotoKind = 'docx' | 'xlsx' | 'pptx';

/** `extension` is that of all photos: "jpeg" or "png". */
export function photoFile(kind: PhotoKind, photos: readonly Uint8Array[], extension = 'jpeg'): Uint8Array {
  const folder = { docx: 'word', xlsx: 'xl', pptx: 'ppt' }[kind];
  // Parts are numbered from 1, while `at` counts from 0: the first JPEG of a Word file becomes
  // `word/media/image1.jpeg`.
  const media = Object.fromEntries(
    photos.map((photo, at) => [`${folder}/media/image${at + 1}.${extension}`, photo]),
  );
  // Relative to the kind's main folder. The Word document lies there and uses it as it is;
  // drawings and slides lie one folder deeper and put `../` in front.
  const name = (at: number) => `media/image${at + 1}.${extension}`;
  return { docx: wordPhotos, xlsx: sheetPhotos, pptx: slidePhotos }[kind](photos.length, name, media);
}

type Made = (count: number, name: (at: number) => string, media: Parts) => Uint8Array;

/**
 * The photo at 0 gets `rId1`, so markup that embeds photo `at` has to ask for `rId${at + 1}`.
 */
const linksTo = (count: number, name: (at: number) => string) =>
  Object.fromEntries(
    Array.from({ length: count }, (_, at) => [`rId${at + 1}`, ['image', name(at)] as const]),
  );

const wordPhotos: Made = (count, name, media) => {
  // `id` counts from 1 and also picks the relationship, so it must stay in step with `linksTo`.
  // The size is told twice, as the room on the line and as the picture's own; both use the same
  // constants.
  const photo = (id: number) =>
    `<w:p><w:r><w:drawing><wp:inline xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"><wp:extent cx="${width}" cy="${height}"/><wp:docPr id="${id}" name="Photo ${id}"/><a:graphic ${drawingNamespaces}><a:graphicData uri="${pictureUri}"><pic:pic xmlns:pic="${pictureUri}"><pic:nvPicPr><pic:cNvPr id="${id}" name="Photo ${id}"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="rId${id}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr>${frame(width, height)}</pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`;
  const body = Array.from({ length: count }, (_, at) => photo(at + 1)).join('');
  return wordFile(`<w:p><w:r><w:t>Many photos</w:t></w:r></w:p>${body}`, {
    'word/_rels/document.xml.rels': relationships(linksTo(count, name)),
    ...media,
  });
};

const sheetPhotos: Made = (count, name, media) => {
  // Rows from one photo to the next. Anchors count rows from 0, so photos start at 1, 21, 41, …,
  // the first just below the filled cell. A photo is about 283 points high, which is under 19 rows
  // of 15 points, so neighbours don't overlap at that row height.
  const rows = 20;
  const photo = (at: number) =>
    `<xdr:oneCellAnchor><xdr:from><xdr:col>1</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at * rows + 1}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from><xdr:ext cx="${width}" cy="${height}"/><xdr:pic><xdr:nvPicPr><xdr:cNvPr id="${at + 2}" name="Photo ${at + 1}"/><xdr:cNvPicPr/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="rId${at + 1}"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill><xdr:spPr>${frame(width, height)}</xdr:spPr></xdr:pic><xdr:clientData/></xdr:oneCellAnchor>`;
  const photos = Array.from({ length: count }, (_, at) => photo(at)).join('');
  // The sheet reaches its photos in two steps: its `rId1` leads to the drawing, whose own
  // relationships lead to the images. Ids count within one part, so the drawing's `rId1` can be
  // the first photo.
  return sheetFile(
    {
      Photos: '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData><drawing r:id="rId1"/>',
    },
    {
      '[Content_Types].xml': contentTypes({
        'xl/workbook.xml': 'spreadsheetml.sheet.main',
        'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
        'xl/drawings/drawing1.xml': 'drawing',
      }),
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" ${drawingNamespaces}>${photos}</xdr:wsDr>`,
      'xl/drawings/_rels/drawing1.xml.rels': relationships(linksTo(count, at => `../${name(at)}`)),
      ...media,
    },
  );
};

const slidePhotos: Made = (count, name, media) => {
  // The same markup serves all slides, since `rId2` is looked up in the relationships of the slide
  // it stands on.
  const photo = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="Photo"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="rId2"/><a:stretch><a:fillRect/></a:stretch></p:blipFill><p:spPr>${frame(width, height)}</p:spPr></p:pic>`;
  // `rId1` is taken by the layout, so the image comes second, unlike in `linksTo`. Slide 3 links
  // `rId2` to `../media/image3.jpeg`, for instance.
  const links = Array.from({ length: count }, (_, at) => [
    `ppt/slides/_rels/slide${at + 1}.xml.rels`,
    relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['image', `../${name(at)}`],
    }),
  ]);
  return slideFile(
    Array.from({ length: count }, () => photo),
    { ...Object.fromEntries(links), ...media },
  );
};
