/** Works out anew only what other inputs may change: asked again with the same ones, it knows. */
export function whileSame<Inputs extends readonly unknown[], Result>(
  compute: (...inputs: Inputs) => Result,
) {
  let last: { readonly inputs: Inputs; readonly result: Result } | undefined;
  return (...inputs: Inputs): Result => {
    if (!last?.inputs.every((input, index) => Object.is(input, inputs[index]))) {
      last = { inputs, result: compute(...inputs) };
    }
    return last.result;
  };
}
