// The few messages of the X protocol that reading and offering a selection takes; all little-endian.

const padded = (length: number) => (length + 3) & ~3;
const protocolName = Buffer.from('MIT-MAGIC-COOKIE-1');

/** How a connection begins, with the cookie that lets it in. */
export function setupRequest(cookie: Uint8Array | null): Buffer {
  const [name, data] = cookie ? [protocolName, cookie] : [Buffer.alloc(0), new Uint8Array()];
  const request = Buffer.alloc(12 + padded(name.length) + padded(data.length));
  request.write('l', 0, 'latin1');
  request.writeUInt16LE(11, 2);
  request.writeUInt16LE(name.length, 6);
  request.writeUInt16LE(data.length, 8);
  request.set(name, 12);
  request.set(data, 12 + padded(name.length));
  return request;
}

export interface Setup {
  /** The first of the ids that this connection may give. */
  readonly base: number;
  readonly root: number;
}

/** Nothing when the server refused. */
export function parseSetupReply(reply: Buffer): Setup | null {
  if (reply[0] !== 1) return null;
  const vendor = reply.readUInt16LE(24);
  const formats = reply[29]!;
  return { base: reply.readUInt32LE(12), root: reply.readUInt32LE(40 + padded(vendor) + 8 * formats) };
}

/** A request of 32-bit numbers behind its head; the second byte says something else in each. */
function request(code: number, detail: number, ...numbers: readonly number[]): Buffer {
  const message = Buffer.alloc(4 + 4 * numbers.length);
  message[0] = code;
  message[1] = detail;
  message.writeUInt16LE(message.length / 4, 2);
  for (const [index, number] of numbers.entries()) message.writeUInt32LE(number >>> 0, 4 + 4 * index);
  return message;
}

export function internAtom(name: string): Buffer {
  const message = Buffer.alloc(8 + padded(name.length));
  message[0] = 16;
  message.writeUInt16LE(message.length / 4, 2);
  message.writeUInt16LE(name.length, 4);
  message.write(name, 8, 'latin1');
  return message;
}

const inputOnly = 2 << 16;
const eventMask = 0x800;
const propertyChanges = 0x400000;

/** A window that nobody sees: answers are put down on it, and it hears when one is. */
export const createWindow = (window: number, root: number): Buffer =>
  request(1, 0, window, root, 0, 1 | (1 << 16), inputOnly, 0, eventMask, propertyChanges);

export const convertSelection = (window: number, selection: number, target: number, property: number) =>
  request(24, 0, window, selection, target, property, 0);

/** Reads a property whole and takes it off, which asks for the next piece of a long answer. */
export const takeProperty = (window: number, property: number, mostBytes: number): Buffer =>
  request(20, 1, window, property, 0, 0, mostBytes / 4);

export const setSelectionOwner = (window: number, selection: number, time: number) =>
  request(22, 0, window, selection, time);

/** From now on it is told when a property of the window changes; false ends that. */
export const watchProperties = (window: number, isWatched: boolean): Buffer =>
  request(2, 0, window, eventMask, isWatched ? propertyChanges : 0);

/** Puts a value on a window; it is no longer than a request may be. */
export function changeProperty(
  window: number,
  property: number,
  { type, format, bytes }: { readonly type: number; readonly format: number; readonly bytes: Uint8Array },
): Buffer {
  const head = request(18, 0, window, property, type, format, (bytes.length * 8) / format);
  head.writeUInt16LE((head.length + padded(bytes.length)) / 4, 2);
  return Buffer.concat([head, bytes, Buffer.alloc(padded(bytes.length) - bytes.length)]);
}

/** Tells who asked for a selection that the answer is there; property 0 says that there is none. */
export function selectionAnswer(
  requestor: number,
  selection: number,
  target: number,
  property: number,
  time: number,
): Buffer {
  const event = Buffer.alloc(32);
  event[0] = 31;
  for (const [index, number] of [time, requestor, selection, target, property].entries())
    event.writeUInt32LE(number, 4 + 4 * index);
  const head = request(25, 0, requestor, 0);
  head.writeUInt16LE((head.length + event.length) / 4, 2);
  return Buffer.concat([head, event]);
}
