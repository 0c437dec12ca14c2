// A start from its first moment: hands over to the running application, or becomes it.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chooseLanguage } from '#main/start/choose-language.ts';
import { startAhead } from '#main/start/start-ahead.ts';
import { turnOnCompileCache } from '#main/threads/compile-cache.ts';

/**
 * `built` gives the folder of the built application; it is awaited while the browser starts. Ends the process when the
 * start fails or another application took it over.
 */
export async function launch(built: () => Promise<string> | string): Promise<void> {
  try {
    const ahead = await startAhead();
    if (!ahead) {
      console.log('Kestro is running already; it took over.');
      process.exit(0);
    }
    const folder = await built();
    chooseLanguage(ahead.dataFolder, folder);
    turnOnCompileCache(ahead.dataFolder);
    const { runApplication }: typeof import('./main.ts') = await import(
      pathToFileURL(join(folder, 'main', 'main.js')).href
    );
    await runApplication(ahead);
  } catch (error) {
    // What the system refused is told by its message; a mistake of ours by where it happened.
    const isRefused = error instanceof Error && 'syscall' in error;
    console.error('Kestro could not start:', isRefused ? error.message : error);
    process.exit(1);
  }
}
