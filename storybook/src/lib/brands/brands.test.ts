/*
 * Checks that a model leads to its maker's key and label, and that a connector's address leads to
 * its service and style. Both lookups must give nothing for what they don't know, even for a name
 * like "constructor" that plain objects inherit.
 */
import { expect, test } from 'vitest';
import {
  connectorBrand,
  connectorBrandStyle,
} from '#storybook/src/lib/brands/connector-services.ts';
import {
  modelMaker,
  providerBrand,
  providerLabel,
} from '#storybook/src/lib/brands/model-makers.ts';

test.each([
  { id: 'openai/gpt-4.1-mini', provider: 'openai', maker: 'openai', label: 'OpenAI' },
  { id: '@cf/meta-llama/llama-4', provider: 'workers-ai', maker: 'meta', label: 'Meta' },
  { id: 'constructor/x', provider: 'constructor', maker: 'constructor', label: 'Constructor' },
])('$id is made by $label', ({ maker, label, ...model }) => {
  expect(modelMaker(model)).toBe(maker);
  // As a provider, "workers-ai" would be labelled Cloudflare, so for it the maker is asked
  // instead.
  expect(providerLabel(model.provider === 'workers-ai' ? maker : model.provider)).toBe(label);
});

test('a service is known by its host and those below it, and by no other', () => {
  // Compared by identity: both addresses must find the same entry of the table.
  expect(connectorBrand('https://mcp.linear.app/sse')).toBe(connectorBrand('https://linear.app'));
  expect(connectorBrand('https://notlinear.app')).toBeUndefined();
  expect(connectorBrand('linear.app')).toBeUndefined();
  expect(connectorBrandStyle('https://linear.app')).toEqual({
    '--brand': '#5e6ad2',
    '--brand-ink': '#fff',
  });
  expect(connectorBrandStyle('https://notion.so')).toBeUndefined();
  expect(providerBrand('nobody')).toBeUndefined();
});
