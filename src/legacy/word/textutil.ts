// The converter of documents that comes with macOS.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const program = '/usr/bin/textutil';
const mostMs = 60_000;

/** The new document that it makes of an old file; nothing on other systems, and when it fails. */
export function textutilDocx(bytes: Uint8Array): Uint8Array | null {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-doc-'));
  const [old, made] = [join(folder, 'in.doc'), join(folder, 'out.docx')];
  try {
    writeFileSync(old, bytes);
    execFileSync(program, ['-convert', 'docx', '-output', made, old], { timeout: mostMs, stdio: 'ignore' });
    return readFileSync(made);
  } catch {
    // There is no such program, or it gave up: other ways are left.
    return null;
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
