// Theme files (.thmx): a package that holds one theme and its pictures.
import { escapeXml } from '#core/xml/entities.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { relationshipsNamespace } from '#pptx/stored/links/relationships.ts';
import { type PartMap, setPartXml } from './part-map.ts';
import { writePackage } from './write-package.ts';

/** A picture of a theme, with the relationship by which the theme names it. */
export interface ThemePicture {
  /**
   * Written unchanged, because the theme's XML refers to the picture by it.
   */
  readonly id: string;
  readonly type: string;
  /** Without a dot. */
  readonly extension: string;
  /**
   * Stored in the package without being copied first.
   */
  readonly bytes: Uint8Array;
}

/**
 * Keys are in lower case; a picture whose extension isn't among them is left out of the file.
 */
const pictureTypes: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  tif: 'image/tiff',
  tiff: 'image/tiff',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
  svg: 'image/svg+xml',
};

/** The content type of a theme's picture; nothing for an extension that themes don't use. */
function themeMediaContentType(extension: string): string | undefined {
  const name = extension.toLowerCase();
  // `hasOwn` keeps inherited names such as "constructor" from passing as extensions.
  return Object.hasOwn(pictureTypes, name) ? pictureTypes[name] : undefined;
}

const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';

/** The bytes of a theme file. Pictures that themes don't use are left out with their relationship. */
export function writeThmxTheme(xml: string, pictures: readonly ThemePicture[]): Uint8Array {
  const parts: PartMap = new Map();
  const known = pictures.filter(picture => themeMediaContentType(picture.extension) !== undefined);
  // A set, since an extension may be declared only once: "PNG" and "png" share one default.
  const extensions = new Set(known.map(picture => picture.extension.toLowerCase()));
  const defaults = Array.from(extensions, each =>
    contentType('Default Extension', each, themeMediaContentType(each)!),
  );
  setPartXml(
    parts,
    '/[Content_Types].xml',
    `${head}<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${defaults.join('')}${contentType('Default Extension', 'rels', 'application/vnd.openxmlformats-package.relationships+xml')}${contentType('Override PartName', '/theme/theme/themeManager.xml', 'application/vnd.openxmlformats-officedocument.themeManager+xml')}${contentType('Override PartName', '/theme/theme/theme1.xml', 'application/vnd.openxmlformats-officedocument.theme+xml')}</Types>`,
  );
  // Targets are relative to the folder of the part they belong to: here the package root, below
  // the manager's folder, hence the bare "theme1.xml".
  setPartXml(
    parts,
    '/_rels/.rels',
    links([['rId1', RELATIONSHIP_TYPE.officeDocument, 'theme/theme/themeManager.xml']]),
  );
  setPartXml(
    parts,
    '/theme/theme/themeManager.xml',
    `${head}<a:themeManager xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"/>`,
  );
  setPartXml(
    parts,
    '/theme/theme/_rels/themeManager.xml.rels',
    links([['rId1', RELATIONSHIP_TYPE.theme, 'theme1.xml']]),
  );
  setPartXml(parts, '/theme/theme/theme1.xml', xml);
  // Without usable pictures the theme gets no relationships part at all.
  if (known.length === 0) return writePackage(parts);
  // Numbered after the filtering, so there are no gaps: an "exe" followed by a "PNG" gives only
  // image1.png. The index ties `names`, `own` and `known` together, so their order must stay the
  // same.
  const names = known.map((picture, index) => `image${index + 1}.${picture.extension.toLowerCase()}`);
  // From /theme/theme, `../media/` leads to /theme/media, where the bytes are stored below.
  const own = known.map(({ id, type }, index) => [id, type, `../media/${names[index]}`] as const);
  setPartXml(parts, '/theme/theme/_rels/theme1.xml.rels', links(own));
  known.forEach((picture, index) => void parts.set(`/theme/media/${names[index]}`, picture.bytes));
  return writePackage(parts);
}

/**
 * `key` is the element's name together with its first attribute: "Default Extension" and "png"
 * give `Default Extension="png"`. The type isn't escaped, so it has to be free of markup
 * characters.
 */
function contentType(key: string, value: string, type: string): string {
  return `<${key}="${escapeXml(value)}" ContentType="${type}"/>`;
}

/**
 * Targets are written without escaping. They are fixed paths or names made of a number and a known
 * extension; one built from other text would need `escapeXml`.
 */
function links(all: readonly (readonly [id: string, type: string, target: string])[]): string {
  const each = all.map(
    ([id, type, target]) =>
      `<Relationship Id="${escapeXml(id)}" Type="${escapeXml(type)}" Target="${target}"/>`,
  );
  return `${head}<Relationships xmlns="${relationshipsNamespace}">${each.join('')}</Relationships>`;
}
