// Why an old file isn't converted, in sentences that help.

import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';

const applicationOf: Readonly<Record<OfficeKind, string>> = {
  docx: 'Word',
  xlsx: 'Excel',
  pptx: 'PowerPoint',
};

/** How the person gets the file into a format that opens. */
function saveAsHint(name: string, kind: OfficeKind): string {
  const fresh = `${name.replace(/(?<=.)\.[^.]*$/, '')}.${kind}`;
  return tr('Open it in {app}, save it as {fresh}, and open that file here.', {
    app: applicationOf[kind],
    fresh,
  });
}

/** `cause` is what went wrong inside, for whoever looks for it. */
export function damagedOldFile(name: string, kind: OfficeKind, cause?: unknown): UserFacingError {
  const texts: Readonly<Record<OfficeKind, string>> = {
    docx: tr("{name} can't be opened: it isn't a Word 97-2003 document or it is damaged.", { name }),
    xlsx: tr("{name} can't be opened: it isn't an Excel 97-2003 workbook or it is damaged.", { name }),
    pptx: tr("{name} can't be opened: it isn't a PowerPoint 97-2003 presentation or it is damaged.", {
      name,
    }),
  };
  return new UserFacingError(texts[kind], { cause });
}

/** The passwords of the old formats aren't asked for. */
export const protectedOldFile = (name: string, kind: OfficeKind): UserFacingError =>
  new UserFacingError(
    tr("{name} is password-protected, which kestro can't open in this older format. {hint}", {
      name,
      hint: saveAsHint(name, kind),
    }),
  );

/** Of a program before the 97-2003 ones, such as "Word 2". */
export const tooOldFile = (name: string, kind: OfficeKind, program: string): UserFacingError =>
  new UserFacingError(
    tr("{name} can't be opened: it was made by {program}, whose format kestro can't read. {hint}", {
      name,
      program,
      hint: saveAsHint(name, kind),
    }),
  );

export const notReadYet = (name: string): UserFacingError =>
  new UserFacingError(tr("{name} can't be opened: kestro can't read its format yet.", { name }));
