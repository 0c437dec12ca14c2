// What the runs of a field's result are marked with, so that later stages can compute the result anew.
import type { FieldCodePiece, StyleReference } from '#docx/model/run.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import { tr } from '#types/tr.ts';
import { fieldParts, firstArgument, hasSwitch, referenceTarget, switchArgument } from './field-code.ts';
import { fieldHyperlink } from './field-links.ts';
import type { Field, FieldRole } from './open-fields.ts';
import { styleIdsNamedIn } from './style-names.ts';

/**
 * Names stand in upper case because they are compared with what fieldParts returns.
 */
const PAGE_FIELDS = new Set(['PAGE', 'NUMPAGES', 'SECTIONPAGES']);

/** Fields whose results are ordinary text with nothing to compute get their id, code and link alone. */
export function fieldRole(state: ReaderState, field: Field): FieldRole {
  const { code, id, nested } = field;
  const { name, args } = fieldParts(code);
  const hyperlink = fieldHyperlink(code);
  const all = { fieldId: id, ...(hyperlink && { hyperlink }) };
  const first = { fieldCode: code.trim(), ...(nested && { fieldCodeNested: nested }) };
  // In a story without pageFields these fields fall through to the last return and keep their
  // saved result.
  if (PAGE_FIELDS.has(name) && state.story.pageFields) {
    const format = pageFormat(args);
    return {
      all: {
        ...all,
        pageField: name as 'PAGE',
        pageFieldId: id,
        ...(format && { pageFieldFormat: format }),
      },
      first: { ...first, pageFieldPrimary: true },
    };
  }
  // A PAGEREF whose instruction names no bookmark is left undefined here and goes on as an
  // ordinary field.
  const pageOf = name === 'PAGEREF' && state.story.pageFields ? referenceTarget(code) : undefined;
  if (pageOf !== undefined) {
    const format = pageFormat(args);
    return {
      all: { ...all, pageField: 'PAGEREF', pageFieldId: id, ...(format && { pageFieldFormat: format }) },
      first: { ...first, pageFieldPrimary: true, pageFieldTarget: pageOf },
    };
  }
  // The flat code hides the page field: "=", a PAGE field showing 9 and "-1" read as "=9-1". So
  // the pieces that addNested kept apart are searched, and handed on for computing the result on
  // each page.
  if (nested && state.story.pageFields && asksForPage(nested))
    return {
      all: { ...all, pageField: 'CODE', pageFieldId: id },
      first: { ...first, pageFieldPrimary: true, pageFieldCode: nested },
    };
  if (name === 'STYLEREF') {
    const styleReference = styleReferenceOf(state, args);
    return { all, first: { ...first, ...(styleReference && { styleReference }) } };
  }
  const target = name === 'REF' ? referenceTarget(code) : undefined;
  // The target is set for REF alone, so no other field can be marked as missing. The error text
  // goes on the first run, and resolveMissingReferenceRuns later empties the others that share the
  // id.
  if (target !== undefined && !state.lookUp('bookmark', target)) {
    return {
      all: { ...all, missingReferenceId: id },
      first: {
        ...first,
        missingReferencePrimary: true,
        missingReferenceResult: tr('Error! Reference source not found.'),
      },
    };
  }
  return { all, first };
}

/** Whether a formula or a choice says something else on each page, such as one less than its number. */
const asksForPage = ([code, ...pieces]: readonly FieldCodePiece[]): boolean =>
  typeof code === 'string' &&
  /^\s*(?:=|IF\b)/i.test(code) &&
  pieces.some(piece => typeof piece !== 'string' && (isPageCode(piece.code) || asksForPage(piece.code)));

/**
 * The name can stand only in the first piece; an instruction that begins with an inner field is no
 * page field.
 */
const isPageCode = ([code]: readonly FieldCodePiece[]): boolean =>
  typeof code === 'string' && PAGE_FIELDS.has(fieldParts(code).name);

/**
 * The case of a key matters: "roman" gives lowerRoman, "Roman" and "ROMAN" give upperRoman. A
 * spelling not listed here is passed on by pageFormat as it stands.
 */
const PAGE_FORMATS: Readonly<Record<string, string>> = {
  Arabic: 'decimal',
  ARABIC: 'decimal',
  arabic: 'decimal',
  ROMAN: 'upperRoman',
  Roman: 'upperRoman',
  roman: 'lowerRoman',
  ALPHABETIC: 'upperLetter',
  Alphabetic: 'upperLetter',
  alphabetic: 'lowerLetter',
  ArabicDash: 'numberInDash',
  ARABICDASH: 'numberInDash',
  Ordinal: 'ordinal',
  CardText: 'cardinalText',
  OrdText: 'ordinalText',
};

/** The number format of a field's `\*` switches, but for those that only keep the result's look; a picture behind `#`. */
export function pageFormat(args: readonly string[]): string | undefined {
  // A number picture wins over the "\*" switches: \# "00" becomes "#00", where the leading sign
  // tells it from a named format.
  const picture = switchArgument(args, '#');
  if (picture) return `#${picture}`;
  for (const [at, token] of args.entries()) {
    // fieldTokens cuts "\*roman" into two tokens, so the name is normally the next one; a token
    // that holds both is read too.
    const name = token === '\\*' ? args[at + 1] : token.startsWith('\\*') ? token.slice(2) : undefined;
    // Skipping these two lets the search go on: "\* MERGEFORMAT \* roman" still gives lowerRoman.
    if (name && !/^(?:mergeformat|charformat)$/i.test(name)) return PAGE_FORMATS[name] ?? name;
  }
  return undefined;
}

function styleReferenceOf(state: ReaderState, args: readonly string[]): StyleReference | undefined {
  const said = firstArgument(args);
  if (said === undefined) return undefined;
  // Captions name the style of their chapters' headings by its level.
  const style = /^[1-9]$/.test(said) ? `heading ${said}` : said;
  state.lookUp('style', style);
  const { ids, character } = styleIdsNamedIn(state.story.styles.root)(style);
  // Lower case makes "\* Upper" and "\* UPPER" equal; a name other than upper or lower sets no
  // textCase below.
  const textCase = (switchArgument(args, '*') ?? '').toLowerCase();
  // Either switch outranks "\n" and "\s", so "\n \w" gives the number "full". Without them "\s"
  // sets both the number "own" and numberOnly.
  const full = hasSwitch(args, 'w') || hasSwitch(args, 'r');
  return {
    styleIds: ids,
    character,
    ...(full
      ? { number: 'full' as const }
      : (hasSwitch(args, 'n') || hasSwitch(args, 's')) && { number: 'own' as const }),
    ...((hasSwitch(args, 't') || hasSwitch(args, 's')) && { numberOnly: true }),
    ...((textCase === 'upper' || textCase === 'lower') && { textCase }),
    ...(hasSwitch(args, 'l') && { fromBottom: true }),
    missingResult: tr('Error! No text of specified style in document.'),
  };
}
