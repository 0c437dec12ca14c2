// Starts the application with the given files, in this very process. While its browser starts, what changed is built.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chooseLanguage } from '#main/start/choose-language.ts';
import { startAhead } from '#main/start/start-ahead.ts';

try {
  await launch();
} catch (error) {
  // What the system refused is told by its message; a mistake of ours by where it happened.
  const isRefused = error instanceof Error && 'syscall' in error;
  console.error('Kestro could not start:', isRefused ? error.message : error);
  process.exit(1);
}

async function launch(): Promise<void> {
  const ahead = await startAhead();
  if (!ahead) {
    console.log('Kestro is running already; it took over.');
    process.exit(0);
  }
  const { build, distFolder } = await import('./build.ts');
  const made = await build();
  if (made.length) console.log(`Built ${made.join(', ')}.`);
  chooseLanguage(ahead.dataFolder, distFolder);
  const { runApplication }: typeof import('#main/app/main.ts') = await import(
    pathToFileURL(join(distFolder, 'main', 'main.js')).href
  );
  await runApplication(ahead);
}
