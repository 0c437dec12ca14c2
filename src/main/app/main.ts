// The first file of the main process: claims the data folder or hands over to the running application, starts
// the browser, and loads everything else while that is under way.
import { dirname, join } from 'node:path';
import { dialogUrl } from '#main/app-scheme/app-scheme.ts';
import { keepCompiledCode, turnOnCompileCache } from '#main/threads/compile-cache.ts';
import { createShell } from '#shell/create-shell.ts';
import { dataFolder } from '#shell/desktop/folders.ts';
import { claimInstance } from '#shell/single-instance.ts';
import { engineSwitches } from './engine-switches.ts';
import { RenderingPolicy } from './rendering-policy.ts';
import { SettingsFile } from './settings.ts';

const testing = process.env.KESTRO_DESKTOP_TEST === '1';

const data = dataFolder();
turnOnCompileCache(data);
const launch = { arguments: process.argv.slice(2), folder: process.cwd() };
const instance = await claimInstance(data, launch);

if (instance) {
  const built = dirname(dirname(import.meta.filename));
  const forced = {
    software: process.env.KESTRO_RENDERING === 'software',
    compositing: process.env.KESTRO_RENDERING === 'no-gpu-compositing',
  };
  const rendering = new RenderingPolicy(join(data, 'cpu-compositing.json'), forced);
  const settings = new SettingsFile(data);
  const unseen = isWithoutDisplay();
  if (unseen) console.log('There is no display: Kestro runs all the same and draws its windows unseen.');
  const answers: Parameters<typeof createShell>[0]['answers'] = [];
  const shell = await createShell({
    version: process.env.npm_package_version ?? '0.1.0',
    dataFolder: data,
    instance,
    unseen,
    switches: engineSwitches(rendering, testing),
    bridgeFile: join(built, 'bridge.js'),
    uiLocale: () => settings.current.uiLocale ?? shell.application.languageTag,
    dialogAddress: dialogUrl,
    answers,
  });
  const { startApplication } = await import('./application.ts');
  await startApplication({
    shell,
    launch,
    settings,
    rendering,
    pagesFolder: join(built, 'pages'),
    answers,
    testing,
  });
  // From now on documents are open: a mistake in one room must not take the work in the others with it.
  process.on('uncaughtException', error => console.error('[kestro] went on after', error));
  keepCompiledCode();
} else {
  console.log('Kestro is running already; it took over.');
  process.exit(0);
}

function isWithoutDisplay(): boolean {
  if (process.env.KESTRO_UNSEEN === '1') return true;
  return process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;
}
