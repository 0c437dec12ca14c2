// Bullets that are pictures, kept once for all lists that show them.
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { mediaFolder } from '#docx/edit/objects/media-folder.ts';
import { withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import { imageMimeToExtension } from '#shapes/pictures/picture-data.ts';
import { storePicture } from '#shapes/pictures/register-picture.ts';
import { chooseList } from './choose-list.ts';
import { bulletLooks } from './list-looks.ts';

/** As high as the letters beside it. */
const height = 9;

/** Gives the selected paragraphs the picture as their bullet. */
export const choosePictureBullet =
  (picture: NewPicture): WordCommand =>
  edit => {
    const [usual] = bulletLooks;
    // The picture joins the first level's usual text and font rather than replacing them; the
    // remaining levels keep their usual bullets.
    const own = { ...usual!.levels[0]!, picture: storeBullet(edit, picture) };
    return chooseList({ ...usual!, levels: [own, ...usual!.levels.slice(1)] })(edit);
  };

function storeBullet(edit: WordEdit, { bytes, type, width, height: own }: NewPicture): string {
  const root = writeMainPart(edit, 'numbering');
  // The picture's relationship must belong to the numbering part, since an r:id is looked up among
  // the relationships of the part it is written in. One made for the document's main part wouldn't
  // resolve here.
  const part = edit.parts.related(edit.document.model.part, 'numbering')!;
  const picture = { bytes, contentType: type, extension: imageMimeToExtension(type) };
  const link = storePicture(edit.parts, part, mediaFolder(edit.document), picture);
  const ids = elements(root, 'numPicBullet').map(each => Number(attribute(each, 'numPicBulletId')) || 0);
  // Ids begin at 0: the -1 stands in when there are no picture bullets yet, and existing ids 0 and
  // 1 give 2.
  const id = Math.max(-1, ...ids) + 1;
  // The width follows the picture's proportions at the fixed height, rounded to hundredths of a
  // point: 200 by 100 becomes 18pt by 9pt.
  const style = `width:${Math.round(((width * height) / own) * 100) / 100}pt;height:${height}pt`;
  const xml = `<w:numPicBullet w:numPicBulletId="${id}"><w:pict><v:shape xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" id="_x0000_i${1025 + id}" style="${style}" o:bullet="t"><v:imagedata xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" r:id="${link}" o:title=""/></v:shape></w:pict></w:numPicBullet>`;
  // They stand before all lists.
  root.children.unshift(parseElement(withPrefix(xml, prefixOfRoot(root))));
  // This id goes into the level's `picture`, which levelXml writes as lvlPicBulletId, tying the
  // level to the element just added.
  return String(id);
}
