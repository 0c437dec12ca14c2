// Brings a fresh machine to the point where everything runs: packages, then the browser.
// Plain JavaScript, since it runs on whatever Node.js (20 or newer) is installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
const stampFile = join(root, 'node_modules', '.kestro-installed');

/** The Node.js that the project brings along; exists after `installPackages`. */
export const ownNode = join(
  root,
  'node_modules',
  'node',
  'bin',
  process.platform === 'win32' ? 'node.exe' : 'node',
);

/** Whether that one runs this very process. */
export const isOwnNode = () =>
  existsSync(ownNode) && realpathSync(ownNode) === realpathSync(process.execPath);

/** Installs the packages of package-lock.json unless they are already there; a second start waits for the first. */
export function installPackages() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const isInstalled = () =>
    existsSync(stampFile) && readFileSync(stampFile, 'utf8') === wanted && existsSync(ownNode);
  if (isInstalled()) return;
  const unlock = lockInstalling();
  process.once('exit', unlock);
  if (!isInstalled()) {
    console.log('Installing packages…');
    const verb = existsSync(join(root, 'node_modules')) ? 'install' : 'ci';
    run('npm', [verb, '--no-audit', '--no-fund', '--loglevel=error']);
    writeFileSync(stampFile, wanted);
  }
  process.off('exit', unlock);
  unlock();
}

/** Waits until nobody else installs here; a folder left behind by a killed installation counts for ten minutes. */
function lockInstalling() {
  const lock = join(root, '.installing');
  for (;;) {
    try {
      mkdirSync(lock);
      return () => rmSync(lock, { recursive: true, force: true });
    } catch (error) {
      if (error.code !== 'EEXIST') throw error;
      const since = statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? 0;
      if (Date.now() - since > 600_000) rmSync(lock, { recursive: true, force: true });
      else Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 250);
    }
  }
}

/** Finds Chromium, or installs it with the system's package manager where this user may. */
export function installBrowser() {
  if (process.env.KESTRO_CHROMIUM || findOnPath(browserNames)) return;
  const packages = ['chromium', 'fonts-liberation'];
  if (process.platform === 'linux' && findOnPath(['apt-get']) && process.getuid?.() === 0) {
    console.log('Installing Chromium…');
    run('apt-get', ['update', '-qq']);
    run('apt-get', ['install', '-y', '-qq', ...packages]);
    return;
  }
  const command =
    process.platform === 'darwin' ? 'brew install --cask chromium' : 'sudo apt-get install chromium';
  console.error(`Chromium is missing. Install it with "${command}", or name it in KESTRO_CHROMIUM.`);
  process.exit(1);
}

const browserNames = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

function findOnPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names
    .flatMap(name => folders.map(folder => join(folder, name)))
    .find(file => {
      try {
        accessSync(file, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });
}

/** Runs a command in the project's folder with its output shown; ends this process when it fails. */
export function run(command, args, env = {}) {
  const done = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
    shell: process.platform === 'win32',
  });
  if (done.status !== 0) process.exit(done.status ?? 1);
}
