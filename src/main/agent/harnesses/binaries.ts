// Where the programs lie that come with the agents of model makers: in a package for each system.
import { readdirSync } from 'node:fs';
import type { Harnesses } from './harnesses.ts';

const { platform, arch } = process;
const ending = platform === 'win32' ? '.exe' : '';

/** Nothing until it is installed, or where there is none for this system. */
export const claudeBinary = (harnesses: Harnesses): string | undefined =>
  harnesses.find('claude', '@anthropic-ai', `claude-agent-sdk-${platform}-${arch}`, `claude${ending}`) ??
  harnesses.find('claude', '@anthropic-ai', `claude-agent-sdk-${platform}-${arch}-musl`, `claude${ending}`);

/** As its package calls the systems. */
const codexTargets: Readonly<Record<string, string>> = {
  'linux-x64': 'x86_64-unknown-linux-musl',
  'linux-arm64': 'aarch64-unknown-linux-musl',
  'darwin-x64': 'x86_64-apple-darwin',
  'darwin-arm64': 'aarch64-apple-darwin',
  'win32-x64': 'x86_64-pc-windows-msvc',
  'win32-arm64': 'aarch64-pc-windows-msvc',
};

export function codexBinary(harnesses: Harnesses): string | undefined {
  const target = codexTargets[`${platform}-${arch}`];
  const folder = target && harnesses.find('codex', '@openai', `codex-${platform}-${arch}`, 'vendor', target);
  if (!folder) return undefined;
  // Its folder within has had several names.
  const inner = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  const name = `codex${ending}`;
  const found = inner.find(path => path.split(/[\\/]/).at(-1) === name);
  return found && harnesses.find('codex', '@openai', `codex-${platform}-${arch}`, 'vendor', target!, found);
}
