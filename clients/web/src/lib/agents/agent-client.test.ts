/*
 * Passes four default texts through a schema message and checks that valid JSON arrives parsed,
 * while an empty or broken text yields a field with no default.
 */
import { create } from '@bufbuild/protobuf';
import { ConfigSchemaSchema } from '@corvantile/schema/agent';
import { expect, it } from 'vitest';
import { fromProtoConfigSchema } from './agent-client.ts';

it('reads a default that is JSON and leaves out any other', () => {
  const defaults = ['42', '"fast"', '', '{broken'];
  const fields = defaults.map((defaultJson) => ({ name: 'f', type: 'string', defaultJson }));
  const schema = fromProtoConfigSchema(create(ConfigSchemaSchema, { fields }));
  const field = { name: 'f', type: 'string' };
  expect(schema.fields).toEqual([{ ...field, default: 42 }, { ...field, default: 'fast' }, field, field]);
});
