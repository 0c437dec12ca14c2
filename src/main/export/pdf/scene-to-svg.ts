// Writes a page as an SVG picture: shapes stay shapes, and text stays text.
import { Canvas } from 'skia-canvas';
import { paintContext, readySkia, skiaImages } from '#main/canvas/skia.ts';
import { broughtFamilies } from '#painting/fonts/twins.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import { isSimpleScript } from '#painting/scene/graphemes.ts';
import type { Scene } from '#types/scene.ts';

export async function sceneToSvg(scene: Scene, hasOutlines = false): Promise<Uint8Array> {
  readySkia();
  const canvas = new Canvas(scene.width, scene.height, { gpu: false });
  paintScene(paintContext(canvas), scene, 1, await skiaImages(scene));
  // Letters stand one by one; those that join their neighbors would come apart.
  const outline =
    hasOutlines || scene.primitives.some(item => item.kind === 'text' && !isSimpleScript(item.text));
  const svg = (await canvas.toBuffer('svg', { outline })).toString('utf8');
  canvas.dispose();
  return new TextEncoder().encode(withUsualFamilies(withPlainLists(withView(svg, scene))));
}

/** Without it, some programs cut the picture where others make it larger. */
const withView = (svg: string, { width, height }: Scene): string =>
  svg.replace(/<svg (?![^>]*viewBox)/, `<svg viewBox="0 0 ${width} ${height}" `);

/** The canvas ends its lists with commas and sets texts on lines of their own, where blanks at their ends get lost. */
const withPlainLists = (svg: string): string =>
  svg
    .replace(/(?<=<text [^>]*\d), (?=")/g, '')
    .replace(/(?<=<text [^>]*)>\n\t*([^<\n]*)\n\t*<\/text>/g, ' xml:space="preserve">$1</text>');

/** Programs that show the picture may have the families for which ours stand in. */
function withUsualFamilies(svg: string): string {
  const generic = (names: string) =>
    /mono/.test(names) ? 'monospace' : /serif|cambria/.test(names) ? 'serif' : 'sans-serif';
  const families = new Map(broughtFamilies.map(({ as }) => [as.at(-1)!, [...as, generic(as.join())]]));
  return svg.replace(/(?<=\sfont-family=")[^"]*/g, name =>
    (families.get(name.toLowerCase()) ?? [name]).join(', '),
  );
}
