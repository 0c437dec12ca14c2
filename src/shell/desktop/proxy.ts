// Through which proxies the system has programs reach the network.
import { runProgram } from './run-program.ts';

/** As environments name them. */
export type ProxyVariables = Readonly<Record<string, string | undefined>>;

/**
 * The order doesn't matter: one filled name is enough for the environment to win.
 */
const names = ['HTTPS_PROXY', 'https_proxy', 'HTTP_PROXY', 'http_proxy', 'ALL_PROXY', 'all_proxy'];

/** What the environment says comes first; a system that can't be asked has none. */
export async function systemProxy(
  platform = process.platform,
  env = process.env,
  ask: typeof runProgram = runProgram,
): Promise<ProxyVariables> {
  // The whole environment goes back, so its own NO_PROXY comes along; a variable set to nothing
  // counts as unset.
  if (names.some(name => env[name])) return env;
  // Platforms without an entry here are asked the Linux way.
  const find = { darwin: macProxy, win32: windowsProxy }[platform as string] ?? linuxProxy;
  // A missing program or a failed query ends as no proxy instead of an error for the caller.
  const proxy = await find(ask).catch(() => undefined);
  return proxy ? { HTTPS_PROXY: `http://${proxy}`, NO_PROXY: 'localhost,127.0.0.1' } : {};
}

async function linuxProxy(ask: typeof runProgram): Promise<string | undefined> {
  // gsettings prints text in single quotes, so 'manual' loses them, while a port such as 8080
  // passes unchanged.
  const get = async (schema: string, key: string) =>
    (await ask('gsettings', ['get', schema, key])).trim().replace(/^'|'$/g, '');
  if ((await get('org.gnome.system.proxy', 'mode')) !== 'manual') return undefined;
  const host = await get('org.gnome.system.proxy.https', 'host');
  // An empty host is handed on as it is, without asking for the port, and systemProxy takes it for
  // none.
  return host && `${host}:${await get('org.gnome.system.proxy.https', 'port')}`;
}

async function macProxy(ask: typeof runProgram): Promise<string | undefined> {
  const told = await ask('scutil', ['--proxy']);
  // The m flag lets ^ match at each line, so "  HTTPSPort : 8080" gives 8080.
  const value = (key: string) => new RegExp(`^\\s*${key} : (\\S+)`, 'm').exec(told)?.[1];
  return value('HTTPSEnable') === '1' ? `${value('HTTPSProxy')}:${value('HTTPSPort')}` : undefined;
}

async function windowsProxy(ask: typeof runProgram): Promise<string | undefined> {
  const place = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings';
  const told = await ask('reg', ['query', place]);
  // The \b keeps 0x1 from also matching the start of 0x10.
  if (!/ProxyEnable\s+REG_DWORD\s+0x1\b/.test(told)) return undefined;
  // The list "http=one:80;https=two:81" gives two:81, one without https gives nothing, and a plain
  // "one:80" is used as it stands.
  const servers = /ProxyServer\s+REG_SZ\s+(\S+)/.exec(told)?.[1];
  // One for all, or a list such as "http=one:80;https=two:81".
  return servers?.includes('=') ? /(?:^|;)https=([^;]+)/.exec(servers)?.[1] : servers;
}
