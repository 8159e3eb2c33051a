/**
 * What the models of the catalogue cost, in micros for a token read and one written.
 *
 * Scripts read and write far less than a model does. These prices make up for it, so that an ordinary
 * answer costs some cents, as it would with the model itself.
 */
type Price = { read: number; write: number };

const SMALL: Price = { read: 100, write: 400 };
const MIDDLE: Price = { read: 200, write: 800 };
const LARGE: Price = { read: 400, write: 1_600 };

const PRICES = new Map<string, Price>([
  ['openai/gpt-6.1-sol', LARGE],
  ['anthropic/claude-opus-5-6', LARGE],
  ['google/gemini-3-pro', LARGE],
  ['openai/gpt-5-nano', SMALL],
  ['openai/gpt-4.1-mini', SMALL],
  ['anthropic/claude-haiku-5-5', SMALL],
  ['google/gemini-3-flash', SMALL],
  ['@cf/google/gemma-3-27b', SMALL],
  ['@cf/openai/gpt-oss-20b', SMALL],
  ['@cf/mistralai/mistral-small-3.1', SMALL],
  ['@cf/ibm-granite/granite-4', SMALL],
]);

export const priceOfModel = (model: string): Price => PRICES.get(model) ?? MIDDLE;
