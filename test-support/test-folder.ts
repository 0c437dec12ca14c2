import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after } from 'node:test';
import { stopApplications } from './running-application.ts';

/** For the files of a test, and the data of applications that it starts: all of that ends with the last test. */
export function testFolder(name: string): string {
  const folder = mkdtempSync(join(tmpdir(), `kestro-${name}-`));
  after(async () => {
    await stopApplications();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return folder;
}
