// Which hosts only this machine or its network can reach: no service elsewhere gets to them.

function isPrivateIpv4(host: string): boolean {
  const [a = 0, b = 0] = host.split('.').map(Number);
  return (
    [0, 10, 127].includes(a) ||
    a >= 224 ||
    (a === 100 && b >= 64 && b <= 127) ||
    (a === 169 && b === 254) ||
    (a === 172 && b >= 16 && b <= 31) ||
    (a === 192 && b === 168)
  );
}

function isPrivateIpv6(host: string): boolean {
  const address = host.toLowerCase();
  if (address === '::' || address === '::1' || /^(?:f[cd][0-9a-f]{2}|fe[89ab][0-9a-f]):/.test(address))
    return true;
  const mapped = /^::ffff:(.*)$/.exec(address)?.[1];
  if (mapped === undefined) return false;
  if (/^\d+(?:\.\d+){3}$/.test(mapped)) return isPrivateIpv4(mapped);
  const groups = /^([0-9a-f]{1,4}):([0-9a-f]{1,4})$/.exec(mapped);
  if (!groups) return true;
  const [high, low] = [groups[1]!, groups[2]!].map(group => Number.parseInt(group, 16));
  return isPrivateIpv4([high! >> 8, high! & 255, low! >> 8, low! & 255].join('.'));
}

/** Of the host as an address in its canonical form has it. */
export function isPrivateHost(hostname: string): boolean {
  const host = hostname.toLowerCase().replace(/\.$/, '');
  if (host.startsWith('[')) return isPrivateIpv6(host.slice(1, -1));
  if (/^\d+(?:\.\d+){3}$/.test(host)) return isPrivateIpv4(host);
  return !host.includes('.') || /\.(?:localhost|local|internal|lan|home\.arpa)$/.test(host);
}
