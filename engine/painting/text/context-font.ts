// Puts a font record onto a canvas context.
import { displayRevision } from '#painting/fonts/display-families.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { SceneFont } from '#types/scene.ts';

/** Any 2-D context: of a page's canvas, an offscreen one, or a canvas of Node.js. */
export type PaintContext = CanvasRenderingContext2D;

/** What some hosts let a context itself say of OpenType features. */
interface FeatureContext {
  fontFeatureSettings?: string;
}

/** As `fontFeatureSettings`, for text whose letters keep their own forms. */
export const noLigatures = '"clig" 0, "liga" 0';
const appliedToElement = new WeakMap<object, string>();

/** Whether this context can be given OpenType features. */
export function takesFeatures(context: PaintContext): boolean {
  return 'fontFeatureSettings' in context || Boolean(elementStyle(context));
}

function elementStyle(context: PaintContext): CSSStyleDeclaration | undefined {
  return (context.canvas as HTMLCanvasElement | undefined)?.style;
}

/** Sets the font at its own size, or as another CSS font text, with its kerning and features. */
export function setContextFont(context: PaintContext, font: SceneFont, css = fontCss(font)): void {
  const kerned = font.kerning !== false;
  const features = font.fontFeatureSettings ?? (kerned ? '' : noLigatures);
  const own = context as FeatureContext;
  const isOwn = own.fontFeatureSettings !== undefined;
  if (!isOwn) setElementFeatures(context, leavesOutLigatures(context, features) ? '' : features);
  applyFont(context, css);
  // A context of its own features forgets them with every font.
  if (isOwn && own.fontFeatureSettings !== (features || 'normal')) {
    own.fontFeatureSettings = features || 'normal';
  }
  const kerning = kerned ? 'auto' : 'none';
  if (context.fontKerning !== kerning) context.fontKerning = kerning;
}

/** How contexts tell the font that they were given: they leave quotes out and write weights in their own way. */
const toldFonts = new Map<string, string>();
const mostTold = 2_000;

const isWorker = 'WorkerGlobalScope' in globalThis;

const renewedFonts = { revision: -1, names: new Map<string, string>() };

/** A worker's browser goes on showing a font without the faces that came later, unless the font has a new name. */
function renewed(css: string): string {
  const revision = displayRevision();
  if (renewedFonts.revision !== revision) Object.assign(renewedFonts, { revision, names: new Map() });
  const { names } = renewedFonts;
  const known = names.get(css);
  if (known !== undefined) return known;
  const name = `${css}, "revision ${revision}"`;
  names.set(css, name);
  return name;
}

/** Setting a font takes ten times as long as asking for it. */
function applyFont(context: PaintContext, named: string): void {
  const css = isWorker ? renewed(named) : named;
  const now = context.font;
  if (now === css || now === toldFonts.get(css)) return;
  context.font = css;
  if (toldFonts.size >= mostTold) toldFonts.clear();
  if (!toldFonts.has(css)) toldFonts.set(css, context.font);
}

/** A browser's context that hurries draws letter by letter, with kerning: also one whose canvas is in no page. */
function leavesOutLigatures(context: PaintContext, features: string): boolean {
  if (!('textRendering' in context)) return false;
  const isAsked = features === noLigatures;
  const rendering = isAsked ? 'optimizeSpeed' : 'auto';
  if (context.textRendering !== rendering) context.textRendering = rendering;
  return isAsked;
}

/** A page's canvas takes other features from its element's style, where every change is slow. */
function setElementFeatures(context: PaintContext, features: string): void {
  const style = elementStyle(context);
  if (!style || (appliedToElement.get(context.canvas) ?? '') === features) return;
  style.fontFeatureSettings = features;
  appliedToElement.set(context.canvas, features);
  // The context reads the element's style only when its font is set.
  context.font = '1px serif';
}
