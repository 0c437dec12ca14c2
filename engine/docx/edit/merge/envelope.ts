// An envelope as the first page of a document.
import { creator } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { envelopeSizes } from './label-sheets.ts';

/** Without a return address there is none on the envelope. */
export const insertEnvelope =
  (to: string, from: string, size = 'long'): WordCommand =>
  edit => {
    const { prefix } = edit;
    const named = creator(prefix);
    /** A paragraph for each line; `section` ends behind the last one. */
    const paragraphs = (style: string, text: string, section?: LosslessNode) =>
      text
        .split(/\r\n|\r|\n/)
        .map((line, at, { length }) =>
          named('p', {}, [
            named('pPr', {}, [
              named('pStyle', { val: ensureStyle(edit, style) ?? style }),
              ...(section && at + 1 === length ? [section] : []),
            ]),
            ...(line === '' ? [] : [named('r', {}, textNodes(prefix, line))]),
          ]),
        );
    const { width, height, code } = envelopeSizes.find(({ id }) => id === size) ?? envelopeSizes[0]!;
    const section = named('sectPr', {}, [
      named('pgSz', { w: width, h: height, orient: 'landscape', code }),
      named('pgMar', { top: 360, right: 720, bottom: 720, left: 576, header: 720, footer: 720, gutter: 0 }),
      named('cols', { space: 720 }),
    ]);
    edit.body.children.unshift(
      ...(from.trim() === '' ? [] : paragraphs('EnvelopeReturn', from)),
      ...paragraphs('EnvelopeAddress', to, section),
    );
    return undefined;
  };
