// The records of which old presentations are made: each tells its type and its length, and containers hold others.
import { u16, u32 } from '#legacy/shared/bytes.ts';

export interface PptRecord {
  readonly type: number;
  /** Which of several records of one type it is. */
  readonly instance: number;
  /** Never past the end of what holds the record. */
  readonly data: Uint8Array;
  /** Where it begins in the stream. */
  readonly at: number;
}

/** Types of records, by the names that their purpose has here. */
export const RT = {
  document: 0x3e8,
  documentAtom: 0x3e9,
  slide: 0x3ee,
  slideAtom: 0x3ef,
  notes: 0x3f0,
  notesAtom: 0x3f1,
  environment: 0x3f2,
  slidePersist: 0x3f3,
  mainMaster: 0x3f8,
  slideShowInfo: 0x3f9,
  externalObjects: 0x409,
  drawingGroup: 0x40b,
  drawing: 0x40c,
  macros: 0x3ff,
  macrosAtom: 0x400,
  documentInfo: 0x7d0,
  fonts: 0x7d5,
  colorScheme: 0x7f0,
  bulletPictures: 0x7f8,
  bulletPicture: 0x7f9,
  externalObjectRef: 0xbc1,
  externalObjectAtom: 0xfc3,
  embeddedObject: 0xfcc,
  objectStorage: 0x1011,
  animation: 0x1014,
  placeholder: 0xbc3,
  outlineText: 0xf9e,
  textHeader: 0xf9f,
  textChars: 0xfa0,
  styleTextProp: 0xfa1,
  masterLevels: 0xfa2,
  masterStyle: 0xfa3,
  textRuler: 0xfa6,
  textBytes: 0xfa8,
  usualLanguage: 0xfa9,
  languages: 0xfaa,
  numbering: 0xfac,
  addedStyle: 0xfad,
  slideNumberings: 0xfae,
  numberingOwner: 0xfaf,
  font: 0xfb7,
  cString: 0xfba,
  externalLinkAtom: 0xfd3,
  externalLink: 0xfd7,
  slideNumberMC: 0xfd8,
  headersFooters: 0xfd9,
  headersFootersAtom: 0xfda,
  linkedText: 0xfdf,
  listWithText: 0xff0,
  interaction: 0xff2,
  interactionAtom: 0xff3,
  animationAtom: 0xff1,
  userEdit: 0xff5,
  currentUser: 0xff6,
  dateTimeMC: 0xff7,
  genericDateMC: 0xff8,
  headerMC: 0xff9,
  footerMC: 0xffa,
  rtfDateTimeMC: 0x1015,
  progTags: 0x1388,
  progBinaryTag: 0x138a,
  binaryTagData: 0x138b,
  persistDirectory: 0x1772,
  comment10: 0x2ee0,
  comment10Atom: 0x2ee1,
} as const;

const headBytes = 8;

/** The records of a container, one level deep; `base` is where its content begins in the stream. */
export function records(data: Uint8Array, base = 0): readonly PptRecord[] {
  const found: PptRecord[] = [];
  for (let at = 0; at + headBytes <= data.length; ) {
    const record = recordIn(data, at, base);
    found.push(record);
    at += headBytes + record.data.length;
  }
  return found;
}

/** The one record that begins there; nothing where none can. */
export const recordAt = (stream: Uint8Array, offset: number): PptRecord | undefined =>
  offset >= 0 && offset + headBytes <= stream.length ? recordIn(stream, offset, 0) : undefined;

function recordIn(data: Uint8Array, at: number, base: number): PptRecord {
  const from = at + headBytes;
  return {
    type: u16(data, at + 2),
    instance: u16(data, at) >> 4,
    data: data.subarray(from, Math.min(from + u32(data, at + 4), data.length)),
    at: base + at,
  };
}

/** The first record of a type, and of an instance where one is given. */
export const child = (list: readonly PptRecord[], type: number, instance?: number): PptRecord | undefined =>
  list.find(record => record.type === type && (instance === undefined || record.instance === instance));

/** What the first record of a type holds. */
export function inside(list: readonly PptRecord[], type: number, instance?: number): readonly PptRecord[] {
  const found = child(list, type, instance);
  return found ? records(found.data, found.at + headBytes) : [];
}
