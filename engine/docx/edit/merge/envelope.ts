// An envelope as the first page of a document.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, creator } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import { numberFromOne, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { type EnvelopeSize, envelopeSizes } from './label-sheets.ts';

const margins = { top: 360, right: 720, bottom: 720, left: 576 };
/** How high a line of the return address is. */
const returnLine = 245;

/**
 * Without a return address there is none on the envelope. An empty document becomes the envelope. The caret goes to the
 * delivery address, for whoever writes it there or puts in fields.
 */
export const insertEnvelope =
  (to: string, from: string, size = 'long'): WordCommand =>
  edit => {
    const { prefix, body } = edit;
    const named = creator(prefix);
    const paragraphs = (style: string, text: string, properties: readonly LosslessNode[] = []) => {
      const id = ensureStyle(edit, style) ?? style;
      return text
        .trimEnd()
        .split(/\r\n|\r|\n/)
        .map(line =>
          named('p', {}, [
            named('pPr', {}, [named('pStyle', { val: id }), ...properties.map(cloneTree)]),
            ...(line === '' ? [] : [named('r', {}, textNodes(prefix, line))]),
          ]),
        );
    };
    const envelope = envelopeSizes.find(({ id }) => id === size) ?? envelopeSizes[0]!;
    const { width, height, code } = envelope;
    const sender = from.trim() === '' ? [] : paragraphs('EnvelopeReturn', from);
    const place = hasFrame(edit) ? [] : addressPlace(envelope, sender.length, prefix);
    const address = paragraphs('EnvelopeAddress', to, place);
    const page = [
      named('pgSz', { w: width, h: height, orient: 'landscape', code }),
      named('pgMar', { ...margins, header: 720, footer: 720, gutter: 0 }),
      named('cols', { space: 720 }),
    ];
    const section = isEmptyDocument(edit) ? writeSection(edit, 0) : undefined;
    if (section) {
      section.children = page;
      body.children = [...sender, ...address, section];
    } else {
      // So low that it stays on the envelope, whatever the address becomes.
      const closing = named('p', {}, [
        named('pPr', {}, [
          named('spacing', { before: 0, after: 0, line: 20, lineRule: 'exact' }),
          named('sectPr', {}, page),
        ]),
      ]);
      // The letter's own pages keep their numbers.
      numberFromOne(writeSection(edit, 0), prefix);
      body.children.unshift(...sender, ...address, closing);
    }
    return { anchor: { paragraph: address[0]!, offset: 0 } };
  };

/** A letterhead is a letter's. */
function isEmptyDocument({ document }: WordEdit): boolean {
  const { paragraphCount, model } = document;
  const section = model.sections?.[0];
  const hasLetterhead =
    section && (Object.keys(section.headers).length > 0 || Object.keys(section.footers).length > 0);
  return paragraphCount === 1 && document.paragraph(0)!.text === '' && !hasLetterhead;
}

/** Documents of other programs may have a frame for the address, which says where it stands. */
function hasFrame(edit: WordEdit): boolean {
  const id = ensureStyle(edit, 'EnvelopeAddress');
  const style = elements(mainPartRoot(edit, 'styles')!, 'style').find(
    each => attribute(each, 'styleId') === id,
  );
  return first(first(style, 'pPr'), 'framePr') !== undefined;
}

/** Right of the middle and below it, as one block: only its first line is pushed down. */
function addressPlace(
  { width, height }: EnvelopeSize,
  above: number,
  prefix: string,
): readonly LosslessNode[] {
  const named = creator(prefix);
  return [
    named('spacing', { before: Math.max(240, Math.round(height * 0.48) - margins.top - above * returnLine) }),
    named('ind', { left: Math.round(width * 0.45) - margins.left }),
    named('contextualSpacing'),
  ];
}
