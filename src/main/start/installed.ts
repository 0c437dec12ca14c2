// The first file of an installed application. It lies, bundled, beside what it starts.
import { launch } from '#main/app/launch.ts';

await launch(() => import.meta.dirname);
