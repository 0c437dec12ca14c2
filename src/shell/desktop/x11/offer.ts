// Offers the clipboard's content once more, with a form that browsers can't put there. A clipboard has one owner, so all
// other forms are taken over as they are.
import { connect } from 'node:net';
import { type Content, codeOf, events, XConnection } from './connection.ts';
import { changeProperty, selectionAnswer, setSelectionOwner, watchProperties } from './messages.ts';
import type { XDisplay } from './selection.ts';

const readWithinMs = 5000;
const mostBytes = 256 * 1024 * 1024;
/** Longer values go over piece by piece: every server takes requests of this size. */
const pieceBytes = 128 * 1024;

/**
 * Settles when the clipboard is taken over; another program that copies something ends it. Where the display doesn't
 * play along, the clipboard stays as it is.
 */
export async function offerBeside(
  { socketPath, cookie }: XDisplay,
  type: string,
  bytes: Uint8Array,
): Promise<void> {
  const socket = connect(socketPath);
  const tooLate = setTimeout(() => socket.destroy(), readWithinMs);
  const display = new XConnection(socket);
  try {
    if (!(await display.begin(cookie))) throw new Error('The X display refuses the connection.');
    const forms = await formsOf(display);
    const added = await display.atom(type);
    forms.set(added, { type: added, format: 8, bytes });
    const offer = await Offer.begin(display, forms);
    clearTimeout(tooLate);
    socket.unref();
    offer.serve().then(
      () => socket.destroy(),
      () => socket.destroy(),
    );
  } catch (error) {
    clearTimeout(tooLate);
    socket.destroy();
    throw error;
  }
}

/** All that the present owner offers, by the numbers of the forms. */
async function formsOf(display: XConnection): Promise<Map<number, Content>> {
  const targets = await display.atom('TARGETS');
  const ofProtocol = [targets];
  for (const name of ['TIMESTAMP', 'MULTIPLE', 'SAVE_TARGETS', 'DELETE'])
    ofProtocol.push(await display.atom(name));
  const list = Buffer.from((await display.clipboardAs(targets, mostBytes))?.bytes ?? []);
  const forms = new Map<number, Content>();
  for (let at = 0; at < list.length; at += 4) {
    const target = list.readUInt32LE(at);
    const content = ofProtocol.includes(target) ? null : await display.clipboardAs(target, mostBytes);
    if (content) forms.set(target, content);
  }
  return forms;
}

/** A long value on its way: what is left of it goes each time the last piece was taken. */
interface Transfer {
  readonly requestor: number;
  readonly property: number;
  readonly content: Content;
  sent: number;
}

class Offer {
  readonly #display: XConnection;
  readonly #forms: ReadonlyMap<number, Content>;
  readonly #inPieces: number;
  #transfers: Transfer[] = [];

  static async begin(display: XConnection, forms: Map<number, Content>): Promise<Offer> {
    const [clipboard, targets, timestamp, atom, integer, inPieces] = [
      await display.atom('CLIPBOARD'),
      await display.atom('TARGETS'),
      await display.atom('TIMESTAMP'),
      await display.atom('ATOM'),
      await display.atom('INTEGER'),
      await display.atom('INCR'),
    ];
    // A change of the own window tells the display's time, which says since when the clipboard is ours.
    const nothing = { type: integer, format: 32, bytes: new Uint8Array() };
    display.send(changeProperty(display.window, timestamp, nothing));
    const told = await display.event(event => codeOf(event) === events.propertyNotify && event[16] === 0);
    const since = told.subarray(12, 16);
    const list = new Uint32Array([targets, timestamp, ...forms.keys()]);
    forms.set(targets, { type: atom, format: 32, bytes: new Uint8Array(list.buffer) });
    forms.set(timestamp, { type: integer, format: 32, bytes: since });
    display.send(setSelectionOwner(display.window, clipboard, since.readUInt32LE(0)));
    return new Offer(display, forms, inPieces);
  }

  private constructor(display: XConnection, forms: ReadonlyMap<number, Content>, inPieces: number) {
    this.#display = display;
    this.#forms = forms;
    this.#inPieces = inPieces;
  }

  /** Answers other programs until one of them takes the clipboard. */
  async serve(): Promise<void> {
    for (;;) {
      const event = await this.#display.event(() => true);
      const code = codeOf(event);
      if (code === events.selectionRequest) this.#answer(event);
      else if (code === events.propertyNotify && event[16] === 1) this.#goOn(event);
      else if (code === events.selectionClear) return;
    }
  }

  #answer(event: Buffer): void {
    const [time, , requestor, selection, target, asked] = [4, 8, 12, 16, 20, 24].map(at =>
      event.readUInt32LE(at),
    ) as [number, number, number, number, number, number];
    const content = this.#forms.get(target);
    // Old programs name no property and mean the one of the form's name.
    const property = asked || target;
    if (content && content.bytes.length <= pieceBytes)
      this.#display.send(changeProperty(requestor, property, content));
    else if (content) {
      const length = new Uint8Array(new Uint32Array([content.bytes.length]).buffer);
      this.#display.send(watchProperties(requestor, true));
      this.#transfers.push({ requestor, property, content, sent: 0 });
      this.#display.send(
        changeProperty(requestor, property, { type: this.#inPieces, format: 32, bytes: length }),
      );
    }
    this.#display.send(selectionAnswer(requestor, selection, target, content ? property : 0, time));
  }

  /** The last piece was taken. An empty one ends the value. */
  #goOn(event: Buffer): void {
    const [window, property] = [event.readUInt32LE(4), event.readUInt32LE(8)];
    const transfer = this.#transfers.find(each => each.requestor === window && each.property === property);
    if (!transfer) return;
    const { content, sent } = transfer;
    const bytes = content.bytes.subarray(sent, sent + pieceBytes);
    this.#display.send(changeProperty(window, property, { ...content, bytes }));
    transfer.sent += bytes.length;
    if (bytes.length > 0) return;
    this.#transfers = this.#transfers.filter(each => each !== transfer);
    if (!this.#transfers.some(({ requestor }) => requestor === window))
      this.#display.send(watchProperties(window, false));
  }
}
