// GROUPBY and PIVOTBY take a function by its bare name: GROUPBY(A:A,B:B,SUM).
import type { BuiltIn } from '#xlsx/formula/evaluate/context.ts';

const withNamedTotal =
  (name: string, at: number): BuiltIn =>
  (evaluation, args) =>
    evaluation.callLibrary(
      name,
      args.map((node, index) =>
        index === at && node.k === 'name' ? { k: 'str', v: node.name.replace(/^_xleta\./i, '') } : node,
      ),
    );

export const groupings: Readonly<Record<string, BuiltIn>> = {
  GROUPBY: withNamedTotal('GROUPBY', 2),
  PIVOTBY: withNamedTotal('PIVOTBY', 3),
};
