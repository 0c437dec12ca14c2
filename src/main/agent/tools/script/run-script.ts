// The tool with which an agent runs a program of its own over the project's files: new documents, and whatever takes
// many steps.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import type { Sandbox } from '#shell/shell.ts';
import { ActionableError } from '#types/errors.ts';
import { ScriptFiles, type ScriptFilesHost } from './script-files.ts';

/**
 * Extends ScriptFilesHost because the same object is handed on to ScriptFiles, which answers what
 * a script asks of the project. The members here serve the run itself and the look at its results.
 */
export interface ScriptToolHost extends ScriptFilesHost {
  readonly sandbox: Sandbox;
  /** Where the bundle lies that gives scripts their tools. */
  readonly library: string;
  /** What is wrong to the eye with a presentation. */
  readonly judge: (path: string, known: readonly Uint8Array[]) => Promise<readonly string[]>;
}

/**
 * 300,000 ms. It is joined with the turn's own signal, and whichever fires first ends the run.
 */
const longestRunMs = 5 * 60_000;
/**
 * In characters, for printed text and error messages alike.
 */
const longestOutput = 30_000;

/**
 * The model reads this as the tool's description. The names project, word, excel, slides and print
 * are parameters of the function that is wrapped around the script below, so a change of one has
 * to be made in both places.
 */
const description = `Runs JavaScript over the project's files: to make new documents, and for work in many steps. It has no network and no disk beyond these functions; all are asynchronous, so await them. A new document never takes the place of a file, unless you pass { replace: true } with its options. The text is the body of an async function; what it prints and returns is the answer.
project.list(), project.read(path) → Uint8Array, project.readText(path), project.base64(path), project.write(path, textOrBytes), project.move(from, to), project.templates() → paths of the user's own templates, to be given as template
word.create(path, edits, { template }), word.edit(path, edits), word.text(path): edits are those of edit_word_document. A new document has one empty paragraph, which goes in the end if it is still there below others.
excel.create(path, operations, { template }), excel.edit(path, operations), excel.text(path), excel.values(path, sheetName) → rows, with dates as "2026-03-31": operations are those of edit_excel_workbook. A new workbook has one sheet.
slides.build(path, deck => {…}, { template }): a new presentation in the design of a template or another presentation; slides.extend(path, deck => {…}) adds slides to one and changes those that are there. Within:
  deck.addLayoutSlide(role or layout name, { title, subtitle, body, bodies, placeholders, notes }) → slide, filled as the design has it. Roles: cover, section, titleContent, titleOnly, twoContent, closing, blank. A text has a line for each paragraph, or is a list of lines and { text, level, bold, color, hyperlink }; a line of several looks is { runs: [{ text, bold }, …] }. A picture fills a placeholder as { path }, once project.read(path) has read it. deck.layouts lists layouts with their placeholders.
  slide.addText(text, { x, y, w, h, fontSize, bold, color, align, anchor, fill, line, rectRadius }), .addShape("chevron", { x, y, w, h, fill, text, fontSize, bold, color }), .addImage({ path, x, y, w, h, sizing: { type: "contain" }, altText }), .addTable(rows, { x, y, w, firstRow: true, bandRow: true }) with cells as texts or { text, colspan, fill, options: { bold, color } }, .addChart("column", [{ name, labels, values, color }], { x, y, w, h, title }) (scatter and bubble take xValues and sizes, too), .setBackground({ color }): each gives the slide back. deck.slides[0] is the first slide that is there, and takes the same calls. Numbers are inches, texts "2cm" or "50%"; slide.contentArea is { x, y, w, h } of the free area, in inches. Prefer colors of the theme: accent1, tx1, bg2.
  deck.addHtmlSlide(html) for a layout of your own: a whole document (<!DOCTYPE html>) with one <div class="slide-container">, as wide and high as the slide in px (1280 × 720), styled by <style> and style attributes; flex, grid, tables, lists, inline svg, data: pictures and those of the project work, as <img src="logo.png"> once project.read(path) has read it; scripts and web addresses don't. A chart is <div data-pptx-chart='{"type":"column","labels":[…],"series":[{"name":"…","values":[…]}]}'>. With { layout: "titleOnly", title } the content goes into the free area of that layout, which is as large as .slide-container then is.
  deck.changeLayout(slideNumber, role or layout name) brings a slide onto another layout with all that lies on it.
  deck.edit(operations) runs those of edit_presentation.
slides.create(path, operations, { template }), slides.edit(path, operations), slides.text(path): operations are those of edit_presentation.
slides.variables(path) lists variables such as {{customer}} in a template, slides.fill(path, { customer: "…" }, { to }) puts values in their place. slides.styles(path, [slideNumbers]) tells how titles and text look, slides.compare(path, other) whether two designs are the same, slides.templatesOf(path) which of the user's own templates have the design of a presentation.
print(...values)
Example: await slides.build("Plan.pptx", deck => { deck.addLayoutSlide("cover", { title: "Plan", subtitle: "2027" }); deck.addLayoutSlide("titleContent", { title: "Costs fall by 12 %", body: ["Fewer suppliers", "One warehouse"] }); }, { template: "Company.pptx" });`;

const scriptName = 'the-script.js';

const shortened = (text: string): string =>
  text.length <= longestOutput
    ? text
    : `${text.slice(0, longestOutput)}\n(The first ${longestOutput} of ${text.length} characters. Print less at a time.)`;

/** Of all the places that an error names, only the script's own line helps whoever wrote it. */
function withOwnLine(error: string): string {
  // Matches the indented lines of a stack trace that begin with “at”.
  const isPlace = (line: string) => /^\s+at /.test(line);
  const lines = error.split('\n');
  // A script that can't even be read has its name from nowhere.
  const own =
    lines.find(line => isPlace(line) && line.includes(scriptName)) ??
    lines.find(line => error.startsWith('SyntaxError') && isPlace(line));
  // Takes the line from an ending such as the-script.js:7:15, with or without a closing
  // parenthesis: here 7. Without a place of its own there is nothing to match, and the number
  // stays undefined.
  const number = /:(\d+):\d+\)?$/.exec(own ?? '')?.[1];
  const first = lines.findIndex(isPlace);
  const line = number === undefined ? [] : [`(line ${number} of the script)`];
  // What the script printed may follow.
  return lines.flatMap((each, at) => (at === first ? line : isPlace(each) ? [] : [each])).join('\n');
}

/**
 * Runs the script in the sandbox, while a ScriptFiles made for this one call answers its questions
 * and keeps account of what was written. Presentations among the written files are then judged,
 * and what is found goes below the output.
 */
export const scriptTool = (context: AgentToolContext, host: ScriptToolHost): ToolDefinition =>
  tool('run_script', description, { script: z.string().min(1) }, async ({ script }) => {
    const files = new ScriptFiles(context, host);
    // A function, because the set fills while the script runs. Success and failure both use it:
    // files written before an error are still named.
    const written = () =>
      files.written.size > 0 ? `\n\nWritten: ${[...files.written].sort().join(', ')}` : '';
    try {
      const printed = await host.sandbox.run({
        // Its own lines count from 1, as errors name them.
        program: [
          await readFile(host.library, 'utf8'),
          `kestroRun(async (project, word, excel, slides, print) => {${script}\n})\n//# sourceURL=${scriptName}`,
        ],
        answer: question => files.answer(question),
        signal: AbortSignal.any([context.signal, AbortSignal.timeout(longestRunMs)]),
      });
      // False after a run that came to its end, true in the branch below for one that threw.
      files.noteSeen(false);
      // A copy, so that the faults added below don't end up in the notes of ScriptFiles.
      const judged = [...files.notes];
      for (const path of files.written) {
        if (fileKindOf(path) !== 'pptx') continue;
        // A judge that fails counts as having found nothing: the files are already written, and
        // the script's answer shouldn't be lost over it.
        const faults = await host.judge(join(context.root, path), files.foundDecks).catch(() => []);
        if (faults.length > 0) judged.push('', `${path}:`, ...faults);
      }
      // Only the printed text is shortened. The list of files and the faults come after the cut,
      // so long output can't push them out.
      return ok([`${shortened(printed) || 'Done.'}${written()}`, ...judged].join('\n'));
    } catch (error) {
      files.noteSeen(true);
      // A sandbox may reject with something other than an Error, which is then turned into text.
      const message = withOwnLine(error instanceof Error ? error.message : String(error));
      const text = `${shortened(message)}${written()}`;
      // What left the sandbox is a text, without what a person can do about it.
      const { refusal } = files;
      // A script can catch a refusal and fail later over something else, so the action is attached
      // only if the error still holds the refusal's message. The full message is searched, as the
      // shortened one might have lost it.
      const isRefusal = refusal !== undefined && message.includes(refusal.message);
      return fail(isRefusal ? new ActionableError(text, refusal.action) : new Error(text));
    }
  }) as unknown as ToolDefinition;
