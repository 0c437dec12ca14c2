// Rich text and web pages that bear the name of a Word file, as many programs write them.
import { OfficePackage } from '#core/package/office-package.ts';
import { pasteWeb } from '#docx/edit/clipboard/other-programs/paste-web.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { addHeader, headerStory } from '#docx/edit/sections/headers/edit-header.ts';
import { differEvenPages } from '#docx/edit/sections/headers/header-setup.ts';
import { setUpPages } from '#docx/edit/sections/page-setup.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WebBlock } from '#docx/model/web-content.ts';
import { decodeText } from '#docx/read/embedded/import/decode-text.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { type RtfHeader, readRtfFile } from '#docx/read/rich-text/read-rtf.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { type ArchivePart, readMhtmlArchive } from '#legacy/shared/web-archive.ts';
import { pageContent } from './web-page/page-content.ts';
import { paperOf } from './web-page/page-look.ts';
import { picturesOf } from './web-page/page-pictures.ts';

/**
 * Turns rich text, a web archive or a bare web page into the bytes of a new docx. The start of the
 * file and its archive parts decide which way it goes, and a file that is none of these yields
 * undefined. Both ways end in blocks of web content and commands that set up the page, which one
 * editor session runs on a blank document. What can't be carried over is reported to the `leftOut`
 * that the caller hands in.
 */
const headBytes = 1024;
const latin = (bytes: Uint8Array) => new TextDecoder('latin1').decode(bytes);

/** The new document of such a text; nothing for a file that is neither. */
export function convertTextFile(
  bytes: Uint8Array,
  blank: () => Uint8Array,
  leftOut: LeftOut,
): Uint8Array | undefined {
  // Each byte is read as one letter, so a UTF-8 byte order mark shows up as three letters. It has
  // to go before the white space is trimmed, as the tests below match only at the very start.
  const head = latin(bytes.subarray(0, headBytes))
    .replace(/^\xef\xbb\xbf/, '')
    .trimStart();
  if (head.startsWith('{\\rtf')) return fromRichText(latin(bytes), blank(), leftOut);
  const archive = readMhtmlArchive(bytes) ?? [];
  const isPage = /^<(?:!doctype html|html|\?xml[^>]*>\s*<html)/i.test(head);
  // The first page within an archive wins over the file as a whole. Without an archive the list is
  // empty, and the start of the file alone decides.
  const page =
    archive.find(({ type }) => /^text\/html\b/i.test(type))?.text ?? (isPage ? decodeText(bytes) : undefined);
  return page === undefined ? undefined : fromPage(page, archive, blank(), leftOut);
}

function fromPage(
  page: string,
  archive: readonly ArchivePart[],
  blank: Uint8Array,
  leftOut: LeftOut,
): Uint8Array {
  const sheets = archive.filter(({ type }) => /^text\/css\b/i.test(type));
  // The archive's style sheets go in front, so that content and paper are read from one text and
  // equal rules in the page itself come later.
  const html = sheets.map(({ text }) => `<style>${text}</style>`).join('') + page;
  const { blocks, lostPictures } = pageContent(html, picturesOf(archive));
  leftOut.add('pictures', lostPictures);
  return fromContent(blocks, blank, [setUpPages(paperOf(html), [0])]);
}

function fromRichText(rtf: string, blank: Uint8Array, leftOut: LeftOut): Uint8Array {
  const { blocks, headers, hasFirstPage, hasEvenPages, lostHeaders } = readRtfFile(rtf);
  leftOut.add('headers', lostHeaders);
  const setUp = setUpPages({ ...richPaper(rtf), ...(hasFirstPage && { titlePage: true }) }, [0]);
  return fromContent(blocks, blank, [setUp, ...(hasEvenPages ? [differEvenPages(true)] : [])], headers);
}

/** Its paper and margins, which it tells in twips before its text. */
function richPaper(rtf: string) {
  // The digits must follow the word directly, so a longer word with the same beginning doesn't
  // match, and the first match in the whole text counts. A twip is a twentieth of a point: 11906
  // gives 595.3.
  const told = (word: string) => {
    const found = new RegExp(`\\\\${word}(\\d+)`).exec(rtf)?.[1];
    return found === undefined ? undefined : Number(found) / 20;
  };
  const [width, height] = [told('paperw'), told('paperh')];
  const sides = { left: told('margl'), right: told('margr'), top: told('margt'), bottom: told('margb') };
  // A side that isn't told is left out instead of becoming zero, while a told 0 stays.
  const margins = Object.entries(sides).filter(([, side]) => side !== undefined);
  // Both measures must be told and exceed 72 points, or neither size nor orientation is stated.
  // 11906 by 16838 twips are 595.3 by 841.9 points, thus portrait, as is a square sheet.
  return {
    ...(width && height && width > 72 && height > 72
      ? {
          size: { width, height },
          orientation: width > height ? ('landscape' as const) : ('portrait' as const),
        }
      : {}),
    ...(margins.length > 0 && {
      margins: Object.fromEntries(margins) as Partial<Record<keyof typeof sides, number>>,
    }),
  };
}

function fromContent(
  content: readonly WebBlock[],
  blank: Uint8Array,
  before: readonly WordCommand[],
  headers: readonly RtfHeader[] = [],
) {
  const model = parseDocx(new OfficePackage(plainBlank(blank)));
  const session = new WordEditorSession(model);
  session.select(caretAt(0, 0));
  for (const command of [...before, pasteWeb(content)]) session.run('', command);
  const text = session.document.story;
  // A header must be added before its story can be opened, which the `!` relies on. Pasting goes
  // into the open story, so the main text is opened again after each one.
  for (const { side, kind, blocks } of headers) {
    session.run('', addHeader(0, side, kind));
    session.openStory(headerStory(session.document.model, 0, side, kind)!);
    session.run('', pasteWeb(blocks));
    session.openStory(text);
  }
  const { package: made, part } = session.document.model;
  return packageForSave(made, part, model.package).toBytesView();
}

const styles = 'word/styles.xml';

/** Rich text tells all distances itself; those of new documents would come on top. */
function plainBlank(blank: Uint8Array): Uint8Array {
  const pkg = new OfficePackage(blank);
  // The lazy match may run over line ends and stops at the first closing tag. Styles without this
  // element stay as they are.
  const plain = new TextDecoder()
    .decode(pkg.bytes(styles))
    .replace(/<w:pPrDefault>.*?<\/w:pPrDefault>/s, '<w:pPrDefault/>');
  const versions = { ...pkg.partVersions(), [styles]: new TextEncoder().encode(plain) };
  return OfficePackage.fromParts(versions, { template: pkg }).toBytesView();
}
