// Address blocks and greetings: what their patterns call the parts of an address, and how lists name their columns.

export const ADDRESS_COLUMNS = {
  TITLE: ['Courtesy Title', 'Title', 'Salutation', 'Prefix', 'Anrede'],
  FIRST: ['First Name', 'First', 'Given Name', 'Vorname'],
  MIDDLE: ['Middle Name'],
  LAST: ['Last Name', 'Last', 'Surname', 'Family Name', 'Nachname', 'Name'],
  SUFFIX: ['Suffix'],
  NICK: ['Nickname'],
  COMPANY: ['Company', 'Company Name', 'Organization', 'Firma'],
  STREET1: ['Address 1', 'Address Line 1', 'Address', 'Street', 'Straße'],
  STREET2: ['Address 2', 'Address Line 2'],
  CITY: ['City', 'Town', 'Ort'],
  STATE: ['State', 'Province', 'Region'],
  POSTAL: ['Postal Code', 'ZIP Code', 'ZIP', 'Postcode', 'PLZ'],
  COUNTRY: ['Country or Region', 'Country', 'Land'],
} as const;

export type AddressPart = keyof typeof ADDRESS_COLUMNS;

/** Columns that somebody chose for parts of an address, whatever they are called. */
export type AddressColumns = { readonly [part in AddressPart]?: string };

const allParts = Object.entries(ADDRESS_COLUMNS) as readonly (readonly [AddressPart, readonly string[]])[];

/** The part that other programs call so, such as "First Name". */
export const addressPartNamed = (name: string): AddressPart | undefined =>
  allParts.find(([, names]) => names.some(each => each.toLowerCase() === name.toLowerCase()))?.[0];

/** The usual block, for a field that has no pattern of its own. */
export const USUAL_BLOCK =
  '<<_TITLE0_ >><<_FIRST0_>><< _LAST0_>><< _SUFFIX0_>>\n<<_COMPANY_>>\n<<_STREET1_>>\n<<_STREET2_>>\n<<_CITY_>><<, _STATE_>><< _POSTAL_>>\n<<_COUNTRY_>>';

const group = /<<(.*?)>>/gs;
const token = /_([A-Z]+\d?)_/;

type PartOf = (part: AddressPart) => string;

/** Streets have a number of their own; that of a title or first name means nothing here. */
function partText(name: string, partOf: PartOf): string {
  const part = [name, name.replace(/\d$/, '')].find(each => Object.hasOwn(ADDRESS_COLUMNS, each));
  return part === undefined ? '' : partOf(part as AddressPart).trim();
}

/** Lines that stay empty are left out. `hasCountry` tells whether this country is written. */
export function addressBlock(
  pattern: string,
  partOf: PartOf,
  hasCountry: (country: string) => boolean,
): string {
  const filled = pattern.replace(group, (_, inside: string) => {
    const name = token.exec(inside)?.[1];
    if (name === undefined) return inside;
    const value = partText(name, partOf);
    if (value === '' || (name === 'COUNTRY' && !hasCountry(value))) return '';
    return inside.replace(token, () => value);
  });
  const lines = filled.split(/\r\n|\r|\n/).map(line => line.trim().replace(/^,\s*/, ''));
  return lines.filter(line => line !== '').join('\n');
}

/**
 * `unknown` is said to whom the list has no name for. A German greeting such as "Sehr geehrte(r)" takes the form that goes
 * with the title.
 */
export function greetingLine(pattern: string, partOf: PartOf, unknown: string): string {
  let [before, name, after] = ['', '', ''];
  for (const [, inside = ''] of pattern.matchAll(group)) {
    const part = token.exec(inside)?.[1];
    const rest = inside.replace(token, '');
    if (part === 'BEFORE') before = rest.trim();
    else if (part === 'AFTER') after = rest.trim();
    else if (part !== undefined) {
      const value = partText(part, partOf);
      if (value !== '') name += inside.replace(token, () => value);
    }
  }
  if (name.trim() === '') return unknown;
  const title = partOf('TITLE').trim();
  const isFor = (form: RegExp) => /\(r\)$/.test(before) && form.test(title);
  if (isFor(/^frau\b/i)) before = before.slice(0, -3);
  else if (isFor(/^herrn?\b/i)) {
    before = before.replace('(r)', 'r');
    // Lists for envelopes have the form of addresses.
    name = name.trim().replace(/^Herrn\b/, 'Herr');
  }
  return `${before}${before ? ' ' : ''}${name.trim()}${after}`;
}
