import { usePartElement } from '#weftkit/bindings/use-part.tsx';

type Props = Record<string, unknown>;

/** The hidden elements through which what is chosen in a list reaches its form. */
export function FormInputs({ handle }: { readonly handle: object }) {
  const render = ({ value, ...props }: Props, { keys }: { readonly keys: readonly string[] }) => (
    <>
      <textarea {...props} defaultValue={String(value)} />
      {keys.map((key) => (
        <ValueInput key={key} handle={handle} value={key} />
      ))}
    </>
  );
  return usePartElement(handle, 'form-input', {}, { render });
}

function ValueInput({ handle, value }: { readonly handle: object; readonly value: string }) {
  return usePartElement(handle, 'value-input', { value }, {}, 'input');
}
