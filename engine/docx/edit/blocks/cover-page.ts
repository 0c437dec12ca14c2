// The page before all others: put there from a design or from blocks of one's own, and taken away as a whole.
import { coreField, setCoreField } from '#core/document-properties/core-fields.ts';
import {
  editDocumentProperties,
  readDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { creator, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { setProperty } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import { dateLocale } from '#docx/edit/references/fields/date-language.ts';
import { applySetup, setUpPages } from '#docx/edit/sections/page-setup.ts';
import { copiedSection, goOnAsBefore, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { sectionAt } from '#docx/edit/tables/grid/text-width.ts';
import { BODY } from '#docx/model/addresses.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type CoverDesign, coverXml } from './cover-designs.ts';
import { styleCoverLines } from './cover-styles.ts';
import type { PastedBlocks } from './pasted-blocks.ts';

/** By this name of their gallery, programs know cover pages. */
const gallery = 'Cover Pages';

const isCover = (block: LosslessNode) =>
  hasLocalName(block, 'sdt') &&
  attribute(first(first(first(block, 'sdtPr'), 'docPartObj'), 'docPartGallery'), 'val') === gallery;

export const hasCoverPage = ({ body }: WordEditingDocument): boolean => elements(body).some(isCover);

/** The cover page around a paragraph of the text, if it stands on one. */
export function coverAround(document: WordEditingDocument, paragraph: number): LosslessNode | undefined {
  return document.story.address === BODY ? document.pathOf(paragraph).find(isCover) : undefined;
}

/** Takes the place of the cover page that is there. */
export const insertCoverPage = (design: CoverDesign): WordCommand =>
  putCoverPage(edit => designed(edit, design));

export const putCoverPage =
  (blocks: PastedBlocks): WordCommand =>
  edit => {
    requireBody(edit.document);
    // A cover shows no page number, and no header of the text behind it.
    const section = sectionBehindCover(edit.document);
    setUpPages({ titlePage: true }, [section])(edit);
    const made = blocks(edit);
    const { prefix, body } = edit;
    removeCovers(edit);
    const ready = made.find(isCover);
    if (ready) {
      body.children.unshift(...made);
      return { anchor: { paragraph: titleOf(ready), offset: 0 } };
    }
    const named = creator(prefix);
    const kind = named('docPartObj', {}, [named('docPartGallery', { val: gallery }), named('docPartUnique')]);
    const id = named('id', { val: Math.floor(1 + Math.random() * 0x7ffffffe) });
    const content = named('sdtContent', {}, [...made, endOfPage(edit, section)]);
    const cover = named('sdt', {}, [named('sdtPr', {}, [id, kind]), content]);
    body.children.unshift(cover);
    return { anchor: { paragraph: titleOf(cover), offset: 0 } };
  };

/** A cover may end a section of its own. */
const sectionBehindCover = ({ body }: WordEditingDocument): number =>
  elements(body)
    .filter(isCover)
    .flatMap(cover => walk(cover, 'sectPr')).length;

/** Text in columns begins a section of its own: the cover has the whole width. */
function endOfPage(edit: WordEdit, index: number): LosslessNode {
  const { prefix } = edit;
  const named = creator(prefix);
  const section = writeSection(edit, index);
  if (!(Number(attribute(first(section, 'cols'), 'num')) > 1))
    return named('p', {}, [named('r', {}, [named('br', { type: 'page' })])]);
  const own = copiedSection(section);
  applySetup(own, { columns: { count: 1 }, titlePage: true }, prefix);
  goOnAsBefore(section);
  for (const name of ['titlePg', 'type']) setProperty(section, `${prefix}:${name}`, null);
  return named('p', {}, [named('pPr', {}, [own])]);
}

/** The title comes first of what asks for words. */
function titleOf(cover: LosslessNode): LosslessNode {
  const paragraphs = walk(cover, 'p');
  return paragraphs.find(each => first(each, 'sdt')) ?? paragraphs[0]!;
}

export const removeCoverPage: WordCommand = edit => {
  requireBody(edit.document);
  removeCovers(edit);
  return undefined;
};

function removeCovers(edit: WordEdit): void {
  for (const block of elements(edit.body).filter(isCover)) remove(edit.body, block);
}

function requireBody({ story }: WordEditingDocument): void {
  if (story.address !== BODY)
    throw new UserFacingError(
      tr('Close the header, note or text box first: a cover page belongs to the text.'),
    );
}

/** What is typed on the cover is the document's title, too: a control writes only to what is there. */
function keepPlaces({ parts }: WordEdit): void {
  if (parts.related('', 'core-properties') === undefined) editDocumentProperties(parts, { core: {} });
  const root = first(parts.write(parts.related('', 'core-properties')!))!;
  for (const name of ['title', 'subject', 'creator'] as const)
    if (!coreField(root, name)) setCoreField(root, name, '');
}

function designed(edit: WordEdit, design: CoverDesign): readonly LosslessNode[] {
  const { document, prefix } = edit;
  const { width, height, left, right, top, bottom } = sectionAt(document, 0)!.page;
  keepPlaces(edit);
  const { title, subject, author } = readDocumentProperties(document.package).core;
  const xml = coverXml(design, {
    properties: { title, subject, creator: author },
    today: new Date().toLocaleDateString(dateLocale(document.model.defaultLanguage ?? 'en-US'), {
      dateStyle: 'long',
    }),
    height: (height - top - bottom) * 20,
    width: (width - left - right) * 20,
  });
  const body = opened(parseElement(withPrefix(`<w:body>${xml}</w:body>`, prefix)));
  styleCoverLines(edit, body);
  return elements(body);
}
