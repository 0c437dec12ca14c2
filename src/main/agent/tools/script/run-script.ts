// The tool with which an agent runs a program of its own over the project's files: new documents, and whatever takes
// many steps.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { fileKindOf } from '#shared/file-kind.ts';
import type { Sandbox } from '#shell/shell.ts';
import { ScriptFiles, type ScriptFilesHost } from './script-files.ts';

export interface ScriptToolHost extends ScriptFilesHost {
  readonly sandbox: Sandbox;
  /** Where the bundle lies that gives scripts their tools. */
  readonly library: string;
  /** What is wrong to the eye with a presentation. */
  readonly judge: (path: string) => Promise<readonly string[]>;
}

const longestRunMs = 5 * 60_000;
const longestOutput = 30_000;

const description = `Runs JavaScript over the project's files: to make new documents, and for work in many steps. It has no network and no disk beyond these functions; all are asynchronous, so await them. The text is the body of an async function; what it prints and returns is the answer.
project.list(), project.read(path) → Uint8Array, project.readText(path), project.base64(path), project.write(path, textOrBytes), project.move(from, to)
word.create(path, edits, { template }), word.edit(path, edits), word.text(path): edits are those of edit_word_document. A new document has one empty paragraph.
excel.create(path, operations, { template }), excel.edit(path, operations), excel.text(path), excel.values(path, sheetName) → rows: operations are those of edit_excel_workbook. A new workbook has one sheet.
slides.create(path, operations, { template }), slides.edit(path, operations), slides.text(path): operations are those of edit_presentation. A new presentation has no slides: begin with deck.insertSlide. With the project path of a template or another presentation it takes over its design; read that first, its text tells the layouts and the keys of their placeholders. Pictures: { type: "shape.insert", slideIndex: 0, shape: { shapeType: "PICTURE", left: 60, top: 90, width: 200, height: 120, imageFit: "contain", imageData: await project.base64("logo.png"), imageContentType: "image/png" } }.
print(...values)
Example: await slides.create("Plan.pptx", [{ type: "deck.insertSlide", slideIndex: 0, insertIndex: 0, layoutIndex: 0, placeholderText: { ctrTitle: "Plan", subTitle: "2027" } }], { template: "Company.pptx" }); return await slides.text("Plan.pptx");`;

export const scriptTool = (context: AgentToolContext, host: ScriptToolHost): ToolDefinition =>
  tool('run_script', description, { script: z.string().min(1) }, async ({ script }) => {
    const files = new ScriptFiles(context, host);
    const written = () =>
      files.written.size > 0 ? `\n\nWritten: ${[...files.written].sort().join(', ')}` : '';
    try {
      const printed = await host.sandbox.run({
        // Its own lines count from 1, as errors name them.
        program: [
          await readFile(host.library, 'utf8'),
          `kestroRun(async (project, word, excel, slides, print) => {${script}\n})`,
        ],
        answer: question => files.answer(question),
        signal: AbortSignal.any([context.signal, AbortSignal.timeout(longestRunMs)]),
      });
      const judged: string[] = [];
      for (const path of files.written) {
        if (fileKindOf(path) !== 'pptx') continue;
        const faults = await host.judge(join(context.root, path)).catch(() => []);
        if (faults.length > 0) judged.push('', `${path}:`, ...faults);
      }
      return ok([`${printed.slice(0, longestOutput) || 'Done.'}${written()}`, ...judged].join('\n'));
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      return fail(new Error(`${message.slice(0, longestOutput)}${written()}`));
    }
  }) as unknown as ToolDefinition;
