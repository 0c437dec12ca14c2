// One record for each tool that the application offers to an agent. Every engine takes it as it is.
import { basename } from 'node:path';
import type { ToolAnnotations } from '@modelcontextprotocol/sdk/types.js';
import type { ZodRawShape, z } from 'zod';
import type { ToolResult } from '#main/servers/connections/external-tool.ts';
import { ActionableError } from '#types/errors.ts';

export interface ToolDefinition<Shape extends ZodRawShape = ZodRawShape> {
  /** In lower snake case, as the model sees it. */
  readonly name: string;
  readonly description: string;
  /** A schema for each field; the record itself isn't wrapped. */
  readonly inputSchema: Shape;
  /** Never fails: a failure is a result with `isError`. */
  handler(input: z.infer<z.ZodObject<Shape>>, extra: unknown): Promise<ToolResult>;
  readonly annotations?: ToolAnnotations;
  readonly _meta?: Readonly<Record<string, string | true>>;
}

export interface ToolExtras {
  readonly annotations?: ToolAnnotations;
  /** Words by which a model that looks for tools finds this one. */
  readonly searchHint?: string;
  readonly alwaysLoad?: boolean;
}

export function tool<Shape extends ZodRawShape>(
  name: string,
  description: string,
  inputSchema: Shape,
  handler: ToolDefinition<Shape>['handler'],
  { annotations, searchHint, alwaysLoad }: ToolExtras = {},
): ToolDefinition<Shape> {
  const meta = {
    ...(searchHint && { 'anthropic/searchHint': searchHint }),
    ...(alwaysLoad && { 'anthropic/alwaysLoad': true as const }),
  };
  return {
    name,
    description,
    inputSchema,
    handler,
    ...(annotations && { annotations }),
    ...(Object.keys(meta).length > 0 && { _meta: meta }),
  };
}

export const ok = (text: string): ToolResult => ({ content: [{ type: 'text', text }] });

/** What a model hears of an error. */
export function failureText(error: unknown): string {
  const { code, path } = (error ?? {}) as NodeJS.ErrnoException;
  // The person reads it, too, and the path of the project's folder says nothing to the model.
  if (code === 'ENOENT' && path) return `There is no file “${basename(path)}” there.`;
  return error instanceof Error ? error.message : String(error);
}

export const fail = (error: unknown): ToolResult => ({
  content: [{ type: 'text', text: failureText(error) }],
  isError: true,
  ...(error instanceof ActionableError && { notice: error.action }),
});
