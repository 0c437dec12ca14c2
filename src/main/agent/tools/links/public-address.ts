// Which addresses lie on the public internet: links that others wrote lead nowhere else.
import { BlockList, isIP } from 'node:net';

/** What the registries of special-purpose addresses mark as not globally reachable. */
const blocked = new BlockList();
for (const [address, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.0.2.0', 24],
  ['192.88.99.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['198.51.100.0', 24],
  ['203.0.113.0', 24],
  ['224.0.0.0', 4],
  ['240.0.0.0', 4],
] as const)
  blocked.addSubnet(address, bits, 'ipv4');
for (const [address, bits] of [
  ['::', 96],
  ['64:ff9b::', 96],
  ['64:ff9b:1::', 48],
  ['100::', 64],
  ['2001::', 23],
  ['2001:db8::', 32],
  ['2002::', 16],
  ['3fff::', 20],
  ['5f00::', 16],
  ['fc00::', 7],
  ['fe80::', 10],
  ['fec0::', 10],
  ['ff00::', 8],
] as const)
  blocked.addSubnet(address, bits, 'ipv6');

/** An IPv4 address inside an IPv6 one: dotted, or as its last two groups. */
function mappedAddress(address: string): string | undefined {
  const dotted = /^::ffff:(?:0:)?(\d+\.\d+\.\d+\.\d+)$/.exec(address)?.[1];
  if (dotted) return dotted;
  const groups = /^::ffff:(?:0:)?([0-9a-f]{1,4}):([0-9a-f]{1,4})$/.exec(address);
  if (!groups) return undefined;
  return groups
    .slice(1)
    .flatMap(group => [Number.parseInt(group, 16) >> 8, Number.parseInt(group, 16) & 255])
    .join('.');
}

/** False for a name: only its addresses say where it leads. */
export function isPublicAddress(given: string): boolean {
  const address = given.replace(/^\[|\]$/g, '').toLowerCase();
  const mapped = mappedAddress(address);
  const family = isIP(mapped ?? address);
  return family !== 0 && !blocked.check(mapped ?? address, family === 4 ? 'ipv4' : 'ipv6');
}
