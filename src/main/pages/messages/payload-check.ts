// Whether what a page sent is plain data of a bounded size.
import {
  isUnsafeKey,
  MAX_IPC_PAYLOAD_BYTES,
  MAX_IPC_PAYLOAD_DEPTH,
  MAX_IPC_PAYLOAD_NODES,
} from '#shared/payload.ts';

/** Throws unless the arguments are bounded plain data. */
export function assertPayload(args: readonly unknown[]): void {
  // Both totals run over the whole message, so many small values meet the same limits as one big
  // one.
  let nodes = 0;
  let bytes = 0;
  // Only the objects on the way to the current value. One that is met in two places is no cycle,
  // and counts at each.
  const path = new Set<object>();

  const visit = (value: unknown, depth: number): void => {
    // Checked before going deeper, so it also bounds the recursion.
    if (++nodes > MAX_IPC_PAYLOAD_NODES || depth > MAX_IPC_PAYLOAD_DEPTH)
      throw new Error('IPC payload is too complex.');
    if (typeof value === 'string') bytes += value.length * 2;
    else if (typeof value === 'number') {
      if (!Number.isFinite(value)) throw new Error('Invalid IPC number.');
    } else if (value instanceof Uint8Array) bytes += value.byteLength;
    else if (typeof value === 'object' && value !== null) visitMembers(value, depth);
    else if (value !== null && value !== undefined && typeof value !== 'boolean')
      throw new Error('IPC requires plain data.');
    if (bytes > MAX_IPC_PAYLOAD_BYTES) throw new Error('IPC payload is too large.');
  };

  const visitMembers = (value: object, depth: number): void => {
    if (path.has(value)) throw new Error('Cyclic IPC payload.');
    if (!Array.isArray(value) && !isPlainRecord(value)) throw new Error('IPC requires plain data.');
    path.add(value);
    // Indices cost no bytes: they are not written out.
    if (Array.isArray(value)) for (const member of value) visit(member, depth + 1);
    else
      for (const [key, member] of Object.entries(value)) {
        // Two bytes for each UTF-16 unit, as for strings: the key 'left' adds 8.
        bytes += key.length * 2;
        if (isUnsafeKey(key)) throw new Error('Invalid IPC key.');
        visit(member, depth + 1);
      }
    // Without this, `{ left: x, right: x }` would be refused as cyclic.
    path.delete(value);
  };

  // The list of arguments is itself a node at depth 0, so a payload starts at depth 1.
  visit(args, 0);
}

/**
 * Dates, maps and class instances have another prototype and are refused.
 */
function isPlainRecord(value: object): boolean {
  const prototype = Object.getPrototypeOf(value);
  return prototype === null || prototype === Object.prototype;
}
