// The first file of the main process's bundle: goes on where `startAhead` left off.
import { dirname, join } from 'node:path';
import { SettingsFile } from '#main/files/stores/settings-file.ts';
import { dialogUrl } from '#main/pages/scheme/app-scheme.ts';
import type { Ahead } from '#main/start/start-ahead.ts';
import { keepCompiledCode, turnOnCompileCache } from '#main/threads/compile-cache.ts';
import { createShell } from '#shell/create-shell.ts';
import { languageTag } from '#shell/desktop/language-tag.ts';
import { startApplication } from './application.ts';

/** Settles when the first windows can be used; the application ends with the process. */
export async function runApplication(ahead: Ahead): Promise<void> {
  // Whoever read what is printed may be gone, such as a closed terminal. Told as failures, the lines about it would
  // fail as well, without an end.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => undefined);
  // It is on already; the bundle has to know as well, for its threads.
  turnOnCompileCache(ahead.dataFolder);
  const built = dirname(dirname(import.meta.filename));
  const settings = new SettingsFile(ahead.dataFolder);
  const answers: Parameters<typeof createShell>[0]['answers'] = [];
  // A change in Settings counts from the next start: all windows of one run speak alike.
  const { uiLocale = languageTag() } = settings.current;
  const shell = createShell({
    // Put in by the build.
    version: process.env.KESTRO_VERSION ?? '',
    dataFolder: ahead.dataFolder,
    instance: ahead.instance,
    ahead: ahead.browser,
    bridgeFile: join(built, 'bridge.js'),
    uiLocale: () => uiLocale,
    dialogAddress: dialogUrl,
    answers,
  });
  await startApplication({
    shell,
    launch: ahead.launch,
    settings,
    rendering: ahead.rendering,
    built,
    answers,
    testing: ahead.testing,
  });
  // From now on documents are open: a mistake in one room must not take the work in the others with it.
  process.on('uncaughtException', error => console.error('[kestro] went on after', error));
  keepCompiledCode();
}
