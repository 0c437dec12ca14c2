// The pictures of an embedded page or text, in a small package of their own from which they are read like any others.
import { OfficePackage } from '#core/package/office-package.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import type { EmbeddedDocument } from './embedded-docx.ts';
import { wordElement } from './paragraph-builder.ts';

const part = 'word/document.xml';
const officeNamespace = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageNamespace = 'http://schemas.openxmlformats.org/package/2006';
/** Wide enough for most texts. */
const mostWidth = 450;
const emu = (points: number) => String(Math.round(points * 12700));

export interface ImportedBlocks {
  readonly blocks: readonly XmlNode[];
  /** Names of what was left out. */
  readonly dropped: readonly string[];
  /** What the pictures are read from. */
  readonly document: EmbeddedDocument | undefined;
}

export class ChunkPictures {
  readonly #stored: Pick<NewPicture, 'bytes' | 'type'>[] = [];

  /** A run that holds the picture, no wider than most texts. */
  run({ bytes, type, width, height, altText = '' }: NewPicture): XmlNode {
    this.#stored.push({ bytes, type });
    const scale = Math.min(1, mostWidth / width);
    const size = { cx: emu(width * scale), cy: emu(height * scale) };
    const id = String(this.#stored.length);
    const picture = wordElement('pic', [
      wordElement('blipFill', [
        wordElement('blip', [], { embed: nameOf(id) }),
        wordElement('stretch', [wordElement('fillRect')]),
      ]),
      wordElement('spPr', [wordElement('xfrm', [wordElement('ext', [], size)])]),
    ]);
    const inline = wordElement('inline', [
      wordElement('extent', [], size),
      wordElement('docPr', [], { id, name: '', descr: altText }),
      wordElement('graphic', [wordElement('graphicData', [picture])]),
    ]);
    return wordElement('r', [wordElement('drawing', [inline])]);
  }

  /** What they are read from; nothing where there are none. */
  get document(): EmbeddedDocument | undefined {
    if (this.#stored.length === 0) return undefined;
    const stored = this.#stored.map(({ bytes, type }, at) => ({ id: String(at + 1), bytes, type }));
    const types = stored.map(
      ({ id, type }) => `<Override PartName="/word/media/${nameOf(id)}" ContentType="${type}"/>`,
    );
    const links = stored.map(
      ({ id }) =>
        `<Relationship Id="${nameOf(id)}" Type="${officeNamespace}/image" Target="media/${nameOf(id)}"/>`,
    );
    const xml = (text: string) => new TextEncoder().encode(text);
    const pkg = OfficePackage.fromParts({
      '[Content_Types].xml': xml(
        `<Types xmlns="${packageNamespace}/content-types">${types.join('')}</Types>`,
      ),
      [part]: xml('<document/>'),
      'word/_rels/document.xml.rels': xml(
        `<Relationships xmlns="${packageNamespace}/relationships">${links.join('')}</Relationships>`,
      ),
      ...Object.fromEntries(stored.map(({ id, bytes }) => [`word/media/${nameOf(id)}`, bytes])),
    });
    return { pkg, part, styles: undefined, adopt: node => node };
  }
}

const nameOf = (id: string) => `picture${id}`;
