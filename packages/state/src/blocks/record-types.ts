// Record types that a workspace defines by blocks of the type "block_type_def".
import type { JsonObject } from '../messages/json-text.ts';
import type { Block } from './block-records.ts';

export const BLOCK_TYPE_TYPEDEF = 'block_type_def';

export type ColumnType =
  'text' | 'number' | 'boolean' | 'select' | 'multi_select' | 'date' | 'url' | 'user' | 'block_ref';

/** As stored: apart from `key` and `type` anything may be missing or of another kind. */
export interface ColumnSpec {
  /** The record's data key. */
  key: string;
  type: ColumnType | (string & {});
  label?: string;
  required?: boolean;
  /** A formula over the record's other fields. */
  computed?: string;
  deprecated?: boolean;
  default?: unknown;
  /** For the select types; `label` falls back to `value`. */
  options?: { value: string; label?: string }[];
}

export interface BlockTypeSpec {
  /** The type of its records. */
  type: string;
  revision: number;
  label?: string | undefined;
  description?: string | undefined;
  default_view?: string | undefined;
  supported_views?: unknown[] | undefined;
  allowed_children?: unknown[] | undefined;
  columns?: ColumnSpec[] | undefined;
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
const list = (value: unknown) => (Array.isArray(value) ? (value as unknown[]) : undefined);

function isColumn(value: unknown): value is ColumnSpec {
  const { key, type } = (value ?? {}) as Partial<ColumnSpec>;
  return typeof key === 'string' && typeof type === 'string';
}

/** Nothing for a definition that names no type. */
export function decodeTypeDef({ data }: Pick<Block, 'data'>): BlockTypeSpec | undefined {
  const fields = (typeof data === 'object' && data !== null ? data : {}) as JsonObject;
  const type = text(fields.type_key);
  if (!type) return undefined;
  return {
    type,
    revision: typeof fields.revision === 'number' ? fields.revision : 0,
    label: text(fields.label),
    description: text(fields.description),
    default_view: text(fields.default_view),
    supported_views: list(fields.supported_views),
    allowed_children: list(fields.allowed_children),
    columns: list(fields.columns)?.filter(isColumn),
  };
}

/** The newest definition of each type of the workspace, by its key; of equal revisions the first. */
export function buildSpecMap(
  blocks: Iterable<Block>,
  workspaceId: string,
): ReadonlyMap<string, BlockTypeSpec> {
  const specs = new Map<string, BlockTypeSpec>();
  for (const block of blocks) {
    if (block.type !== BLOCK_TYPE_TYPEDEF || block.workspace_id !== workspaceId) continue;
    const spec = decodeTypeDef(block);
    const known = spec && specs.get(spec.type);
    if (spec && (!known || spec.revision > known.revision)) specs.set(spec.type, spec);
  }
  return specs;
}
