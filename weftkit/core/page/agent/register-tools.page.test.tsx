/*
 * Takes the tools through their whole life on document.modelContext: they are registered, each is
 * called once against a mounted input, and they are withdrawn. The last check covers a
 * registration without allow.
 */
import { expect, test } from 'vitest';
import { Input } from '#weftkit/bindings/input.tsx';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { registerTools } from '#weftkit/core/page/agent/register-tools.ts';
import { mount } from '#weftkit/testing/mount.tsx';

type Tool = { name: string; description: string };
type Registry = {
  getTools(): Promise<Tool[]>;
  executeTool(tool: Tool, input: object): Promise<unknown>;
};

test('an assistant in the browser finds the tools, changes a form, and loses them again', async () => {
  const { modelContext } = document as unknown as { modelContext: Registry };
  const { container } = mount(<Input aria-label="Name" defaultValue="Workshop" />);
  // Collects the actions that allow is asked about. The snapshot before the step must add none, so
  // one setValue is expected.
  const asked: string[] = [];
  const withdraw = registerTools(createAgent(), {
    allow({ action }) {
      asked.push(action);
      return true;
    },
  });
  const tools = async () => (await modelContext.getTools()).map(({ name }) => name).sort();
  // registerTools doesn't wait for its registrations, so the list is polled; sorting makes their
  // order irrelevant.
  await expect.poll(tools).toEqual(['act', 'query', 'snapshot']);

  const use = async (name: string, input: object) => {
    const tool = (await modelContext.getTools()).find((one) => one.name === name) as Tool;
    const answer = await modelContext.executeTool(tool, input);
    // An answer may be a string or an object, and as text both can be searched with toContain.
    return typeof answer === 'string' ? answer : JSON.stringify(answer);
  };
  expect(await use('snapshot', {})).toContain('Workshop');
  const steps = [{ ref: 'Name', action: 'setValue', args: ['Acme'] }];
  expect(await use('act', { steps })).toContain('"ok":true');
  expect([container.querySelector('input')?.value, asked]).toEqual(['Acme', ['setValue']]);
  expect(await use('query', { text: 'Name' })).toContain('Acme');

  withdraw();
  await expect.poll(tools).toEqual([]);
  // The check of allow comes before any registration, so this throws at once.
  expect(() => registerTools(createAgent(), {} as never)).toThrow('registerTools needs an `allow`');
});
