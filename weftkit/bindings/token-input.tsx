import {
  createContext,
  memo,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { createPortal } from 'react-dom';
import type { Token } from '#common/texts/token.ts';
import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import { EditorContext } from '#weftkit/bindings/editor-context.ts';
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import type { HandleOf } from '#weftkit/bindings/handle.ts';
import { ComponentHandle } from '#weftkit/bindings/preview.ts';
import { HandleScope, useHandle } from '#weftkit/bindings/scope.tsx';
import { usePartElement } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { tokenInput } from '#weftkit/core/components/token-input/token-input.ts';
import type { TokenInputApi } from '#weftkit/core/components/token-input/token-input-api.ts';
import type { TokenInputOptions } from '#weftkit/core/components/token-input/token-input-state.ts';
import { renderStaticHtml } from '#weftkit/core/components/token-input/token-input-view.ts';
import { type Controller, createController } from '#weftkit/core/foundation/kernel/controller.ts';

type Handle = HandleOf<typeof tokenInput>;
type Slots = typeof tokenInput.slots;

/** Shows one token. The same function, given again, renders only the tokens that changed. */
export type RenderToken = (token: Token) => ReactNode;

export type TokenInputProps = TokenInputOptions & {
  readonly renderToken?: RenderToken | undefined;
  readonly children?: ReactNode;
};

export type TokenInputController = Controller<TokenInputApi>;

export const createTokenInputController = (): TokenInputController =>
  createController<TokenInputApi>();

type TokensProps = { readonly instance: Handle['instance']; readonly render: RenderToken };

const Parts = createParts(tokenInput, {
  editor: 'div',
  token: 'span',
  'token-remove': 'span',
});

const TokenContext = createContext<string | undefined>(undefined);

export function TokenInput({ renderToken, children, ...options }: TokenInputProps) {
  const { name, disabled } = useFieldControl({ name: options.name, disabled: options.disabled });
  const handle = usePrimitive(tokenInput, { ...options, name, disabled });
  const { api } = handle;
  const custom = renderToken !== undefined;
  useLayoutEffect(() => api.internal.setCustom(custom), [api, custom]);
  return (
    <HandleScope handle={handle}>
      <EditorContext value={api.editor}>
        {children}
        {renderToken && <Tokens key={api.id} instance={handle.instance} render={renderToken} />}
        {handle.state.name && <FormInput handle={handle} />}
      </EditorContext>
    </HandleScope>
  );
}

/** Renders each token into the element that holds its place in the text. */
const Tokens = memo(({ instance, render }: TokensProps) => {
  // What they show is in the page already, and no render in progress changes it: with the handle of
  // one, all of them would render for every letter.
  const [handle] = useState(() => new ComponentHandle(tokenInput as never, instance as never));
  const hosts = useSyncExternalStore(instance.subscribe, instance.api.internal.hosts);
  return (
    <HandleScope handle={handle}>
      {hosts.map(({ id, token, host }) =>
        createPortal(<RenderedToken token={token} render={render} />, host, id),
      )}
    </HandleScope>
  );
});

const RenderedToken = memo(
  ({ token, render }: { readonly token: Token; readonly render: RenderToken }) => (
    <TokenContext value={token.id}>{render(token)}</TokenContext>
  ),
);

function FormInput({ handle }: { readonly handle: Handle }) {
  const render = ({ value, ...props }: Record<string, unknown>) => (
    <textarea {...props} defaultValue={String(value)} />
  );
  return usePartElement(handle, 'form-input', {}, { render });
}

/** The element that people write in. */
export function TokenInputEditor({ render, ...props }: PartProps<Slots, 'editor', 'div'>) {
  const handle = useHandle(tokenInput);
  const field = useFieldControl({ id: props.id });
  // Only the first picture is React's: from then on the text belongs to the person.
  const [content] = useState(() => {
    const { internal, getValue } = handle.api;
    return { __html: renderStaticHtml(getValue(), internal.describe) };
  });
  return (
    <Parts.Editor
      {...props}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: all texts in it are escaped
      dangerouslySetInnerHTML={content}
      render={controlRender(field, 'div', render)}
    />
  );
}

/** The looks of a token, inside `renderToken`. */
export const TokenInputToken = (props: Omit<PartProps<Slots, 'token', 'span'>, 'token'>) => (
  <Parts.Token {...props} token={useTokenId('TokenInputToken')} />
);

/** Takes the token out of the text when it's pressed. */
export const TokenInputTokenRemove = (
  props: Omit<PartProps<Slots, 'token-remove', 'span'>, 'token'>,
) => <Parts.TokenRemove {...props} token={useTokenId('TokenInputTokenRemove')} />;

function useTokenId(part: string) {
  const id = useContext(TokenContext);
  if (id === undefined) throw new Error(`<${part}> must be used inside renderToken.`);
  return id;
}
