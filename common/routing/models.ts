/** One model that bots can answer with, as one gateway serves it. */
export type BotModel = {
  /** "maker/model"; the same model has another one on each gateway. */
  id: string;
  name: string;
  /** The maker, as the catalogue names it. */
  provider: string;
  /** Cloudflare's serves what has none. */
  gateway?: string;
};

export type ModelCatalog = { models: BotModel[]; defaultModel: string };

/** What quick texts go to: presets and the catalogue mean the same one. */
export const QUICK_TEXT = { id: 'anthropic/claude-haiku-5-5', name: 'Claude Haiku 5.5' };
