/** Who makes the models that bots answer with, and through whom they are reached. */
import anthropic from '@lobehub/icons-static-svg/icons/anthropic.svg?no-inline';
import aws from '@lobehub/icons-static-svg/icons/aws.svg?no-inline';
import awsColor from '@lobehub/icons-static-svg/icons/aws-color.svg?no-inline';
import baidu from '@lobehub/icons-static-svg/icons/baidu.svg?no-inline';
import baiduColor from '@lobehub/icons-static-svg/icons/baidu-color.svg?no-inline';
import bytedance from '@lobehub/icons-static-svg/icons/bytedance.svg?no-inline';
import bytedanceColor from '@lobehub/icons-static-svg/icons/bytedance-color.svg?no-inline';
import claudeColor from '@lobehub/icons-static-svg/icons/claude-color.svg?no-inline';
import cloudflare from '@lobehub/icons-static-svg/icons/cloudflare.svg?no-inline';
import cloudflareColor from '@lobehub/icons-static-svg/icons/cloudflare-color.svg?no-inline';
import cohere from '@lobehub/icons-static-svg/icons/cohere.svg?no-inline';
import cohereColor from '@lobehub/icons-static-svg/icons/cohere-color.svg?no-inline';
import deepseek from '@lobehub/icons-static-svg/icons/deepseek.svg?no-inline';
import deepseekColor from '@lobehub/icons-static-svg/icons/deepseek-color.svg?no-inline';
import gemini from '@lobehub/icons-static-svg/icons/gemini.svg?no-inline';
import geminiColor from '@lobehub/icons-static-svg/icons/gemini-color.svg?no-inline';
import ibm from '@lobehub/icons-static-svg/icons/ibm.svg?no-inline';
import meta from '@lobehub/icons-static-svg/icons/meta.svg?no-inline';
import metaColor from '@lobehub/icons-static-svg/icons/meta-color.svg?no-inline';
import microsoft from '@lobehub/icons-static-svg/icons/microsoft.svg?no-inline';
import microsoftColor from '@lobehub/icons-static-svg/icons/microsoft-color.svg?no-inline';
import minimax from '@lobehub/icons-static-svg/icons/minimax.svg?no-inline';
import minimaxColor from '@lobehub/icons-static-svg/icons/minimax-color.svg?no-inline';
import mistral from '@lobehub/icons-static-svg/icons/mistral.svg?no-inline';
import mistralColor from '@lobehub/icons-static-svg/icons/mistral-color.svg?no-inline';
import moonshot from '@lobehub/icons-static-svg/icons/moonshot.svg?no-inline';
import nvidia from '@lobehub/icons-static-svg/icons/nvidia.svg?no-inline';
import nvidiaColor from '@lobehub/icons-static-svg/icons/nvidia-color.svg?no-inline';
import openai from '@lobehub/icons-static-svg/icons/openai.svg?no-inline';
import openrouter from '@lobehub/icons-static-svg/icons/openrouter.svg?no-inline';
import openrouterColor from '@lobehub/icons-static-svg/icons/openrouter-color.svg?no-inline';
import perplexity from '@lobehub/icons-static-svg/icons/perplexity.svg?no-inline';
import perplexityColor from '@lobehub/icons-static-svg/icons/perplexity-color.svg?no-inline';
import qwen from '@lobehub/icons-static-svg/icons/qwen.svg?no-inline';
import qwenColor from '@lobehub/icons-static-svg/icons/qwen-color.svg?no-inline';
import tencent from '@lobehub/icons-static-svg/icons/tencent.svg?no-inline';
import tencentColor from '@lobehub/icons-static-svg/icons/tencent-color.svg?no-inline';
import vercel from '@lobehub/icons-static-svg/icons/vercel.svg?no-inline';
import xai from '@lobehub/icons-static-svg/icons/xai.svg?no-inline';
import zai from '@lobehub/icons-static-svg/icons/zai.svg?no-inline';
import { type Brand, styleOfBrand } from '#storybook/src/lib/brands/brand.ts';

/**
 * The label is required, since providerLabel shows it in place of the raw name.
 */
type Maker = Brand & { readonly label: string };

/** Marks are addresses: a picture comes when it is first drawn. */
const MAKERS: Readonly<Record<string, Maker>> = {
  anthropic: { label: 'Anthropic', color: '#d97757', mark: anthropic, art: claudeColor },
  amazon: { label: 'Amazon', color: '#ff9900', ink: '#000', mark: aws, art: awsColor },
  baidu: { label: 'Baidu', color: '#2932e1', mark: baidu, art: baiduColor },
  bytedance: { label: 'ByteDance', color: '#325ab4', mark: bytedance, art: bytedanceColor },
  cloudflare: {
    label: 'Cloudflare',
    color: '#f38020',
    ink: '#000',
    mark: cloudflare,
    art: cloudflareColor,
  },
  cohere: { label: 'Cohere', color: '#39594d', mark: cohere, art: cohereColor },
  deepseek: { label: 'DeepSeek', color: '#4d6bfe', mark: deepseek, art: deepseekColor },
  google: { label: 'Google', color: '#3186ff', ink: '#000', mark: gemini, art: geminiColor },
  ibm: { label: 'IBM', color: '#0f62fe', mark: ibm },
  meta: { label: 'Meta', color: '#0467df', mark: meta, art: metaColor },
  microsoft: { label: 'Microsoft', color: '#0067b8', mark: microsoft, art: microsoftColor },
  minimax: { label: 'MiniMax', color: '#e2167e', mark: minimax, art: minimaxColor },
  mistral: { label: 'Mistral', color: '#fa520f', ink: '#000', mark: mistral, art: mistralColor },
  moonshot: { label: 'Moonshot AI', color: '#16191e', mark: moonshot },
  nvidia: { label: 'NVIDIA', color: '#76b900', ink: '#000', mark: nvidia, art: nvidiaColor },
  openai: { label: 'OpenAI', color: '#0d0d0d', mark: openai },
  openrouter: { label: 'OpenRouter', color: '#6566f1', mark: openrouter, art: openrouterColor },
  perplexity: {
    label: 'Perplexity',
    color: '#1fb8cd',
    ink: '#000',
    mark: perplexity,
    art: perplexityColor,
  },
  qwen: { label: 'Qwen', color: '#615ced', mark: qwen, art: qwenColor },
  tencent: { label: 'Tencent', color: '#0052d9', mark: tencent, art: tencentColor },
  vercel: { label: 'Vercel', color: '#000', mark: vercel },
  xai: { label: 'xAI', color: '#0a0a0a', mark: xai },
  zai: { label: 'Z.ai', color: '#2d2d2d', mark: zai },
};

/** Catalogues name the same maker in several ways. */
const ALIASES: Readonly<Record<string, string>> = {
  alibaba: 'qwen',
  aws: 'amazon',
  'deepseek-ai': 'deepseek',
  'google-ai-studio': 'google',
  'ibm-granite': 'ibm',
  'meta-llama': 'meta',
  minimaxai: 'minimax',
  mistralai: 'mistral',
  moonshotai: 'moonshot',
  'workers-ai': 'cloudflare',
  'x-ai': 'xai',
  'z-ai': 'zai',
  'zai-org': 'zai',
};

const WORKERS_AI = /^@cf\/([^/]+)\//;

/**
 * Brings a name to the form that MAKERS is keyed by: lower case first, then at most one alias.
 * Aliases aren't followed further, so each must point straight at a key of MAKERS. A name that is
 * already such a key comes back as it is, which lets the result of modelMaker be passed to the
 * functions below. An unknown name comes back in lower case.
 */
const keyOf = (name: string) => {
  const key = name.toLowerCase();
  // A plain lookup of "constructor" would find the function that every object inherits, so only
  // the table's own keys count. After that check the inner fallback merely satisfies the types.
  return Object.hasOwn(ALIASES, key) ? (ALIASES[key] ?? key) : key;
};

/** The maker's key, whoever serves the model. */
export const modelMaker = ({ id, provider }: { readonly id: string; readonly provider: string }) =>
  keyOf(WORKERS_AI.exec(id)?.[1] ?? provider);

/** Nothing for a maker that isn't known here. */
export function providerBrand(provider: string): Maker | undefined {
  // Aliases count here too: "MistralAI" becomes "mistralai" and then "mistral", which has an
  // entry.
  const key = keyOf(provider);
  // The record's type promises a maker for any string, so the own-key check is what makes unknown
  // and inherited names give undefined.
  return Object.hasOwn(MAKERS, key) ? MAKERS[key] : undefined;
}

/**
 * A known name gets its maker's label, so "x-ai" reads "xAI". Any other keeps its own spelling
 * apart from a capital first letter, taken from the name as given and not from the key: "nobody"
 * reads "Nobody". For a model on Workers AI, pass what modelMaker returns: "workers-ai" itself is
 * an alias of Cloudflare and would hide who made the model.
 */
export const providerLabel = (provider: string) =>
  providerBrand(provider)?.label ?? provider.charAt(0).toUpperCase() + provider.slice(1);

/**
 * Every maker in the table has a colour, so this is undefined only for one that isn't known. Those
 * without ink get white.
 */
export const brandStyle = (provider: string) => styleOfBrand(providerBrand(provider));
