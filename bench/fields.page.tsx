import { type ReactNode, useId } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { type Bench, median } from '#bench/figure.ts';
import { Checkbox } from '#weftkit/bindings/checkbox.tsx';
import { Field, FieldDescription, FieldError, FieldLabel } from '#weftkit/bindings/field.tsx';

const ROUNDS = 30;
const settings = Array.from({ length: 100 }, (_, index) => `Setting ${index}`);

let renders = 0;

const kitField = (name: string) => (
  <Field key={name} name={name}>
    <FieldLabel>{name}</FieldLabel>
    <Checkbox>
      {() => {
        renders++;
        return null;
      }}
    </Checkbox>
    <FieldDescription>What it does</FieldDescription>
    <FieldError />
  </Field>
);

function PlainField({ name }: { name: string }) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id}>{name}</label>
      <input type="checkbox" id={id} name={name} aria-describedby={`${id}-about`} />
      <p id={`${id}-about`}>What it does</p>
    </div>
  );
}

/** Until everything has its place, and everything that follows a mount is done. */
async function timeMount(content: ReactNode) {
  const container = document.createElement('form');
  document.body.append(container);
  const root = createRoot(container);
  const begun = performance.now();
  flushSync(() => root.render(content));
  await Promise.resolve();
  flushSync(() => {});
  container.getBoundingClientRect();
  const took = performance.now() - begun;
  flushSync(() => root.unmount());
  container.remove();
  await new Promise((done) => setTimeout(done));
  return took;
}

const bench: Bench = async () => {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    renders = 0;
    times.ours.push(await timeMount(settings.map(kitField)));
    times.bare.push(await timeMount(settings.map((name) => <PlainField key={name} name={name} />)));
  }
  return [
    {
      name: 'mount a page of 100 settings',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
    },
    {
      name: 'renders of each control until its page stands still',
      ours: renders / settings.length,
      bare: 1,
      unit: 'renders',
    },
  ];
};

export default bench;
