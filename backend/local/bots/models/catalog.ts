/*
 * Holds the models as plain data. modelsFor leaves out those that a bot's maker has hidden, and
 * startBot accepts a model only by an id that is left, so ids have to be unique. Names may repeat,
 * as "Llama 4 Scout" does: namedModels treats equal names as one model and takes the first entry
 * it was given, so the order here decides which id is used. With both Scouts available that is the
 * one of workers-ai, and with that one hidden it's the one of meta.
 */
import { type ModelCatalog, QUICK_TEXT } from '#common/routing/models.ts';

/**
 * Spread into the entries that go through this gateway; the others have no gateway field at all.
 * An id that changes below has to change in start-bot.ts too, where the model for "expert" is
 * written out and set without being looked up here.
 */
const VERCEL = { gateway: 'vercel' };

/** The models that bots can be set to. Those of Anthropic are called as its own service calls them. */
export const CATALOG: ModelCatalog = {
  defaultModel: 'openai/gpt-6-luna',
  models: [
    { id: 'openai/gpt-6.1-sol', name: 'GPT-6.1 Sol', provider: 'openai', ...VERCEL },
    { id: 'openai/gpt-6-luna', name: 'GPT-6 Luna', provider: 'openai' },
    { id: 'openai/gpt-5-nano', name: 'GPT-5 Nano', provider: 'openai' },
    { id: 'openai/gpt-4.1-mini', name: 'GPT-4.1 mini', provider: 'openai' },
    { id: 'xai/grok-4.7', name: 'Grok 4.7', provider: 'xai', ...VERCEL },
    { id: 'anthropic/claude-opus-5-6', name: 'Claude Opus 5.6', provider: 'anthropic', ...VERCEL },
    {
      id: 'anthropic/claude-sonnet-5-6',
      name: 'Claude Sonnet 5.6',
      provider: 'anthropic',
      ...VERCEL,
    },
    { ...QUICK_TEXT, provider: 'anthropic', ...VERCEL },
    { id: 'google/gemini-3-pro', name: 'Gemini 3 Pro', provider: 'google', ...VERCEL },
    { id: 'google/gemini-3-flash', name: 'Gemini 3 Flash', provider: 'google', ...VERCEL },
    { id: '@cf/google/gemma-3-27b', name: 'Gemma 3 27B', provider: 'workers-ai' },
    { id: '@cf/meta/llama-4-scout', name: 'Llama 4 Scout', provider: 'workers-ai' },
    { id: 'meta/llama-4-scout', name: 'Llama 4 Scout', provider: 'meta', ...VERCEL },
    { id: 'meta/llama-4-maverick', name: 'Llama 4 Maverick', provider: 'meta', ...VERCEL },
    { id: '@cf/meta/llama-3.3-70b', name: 'Llama 3.3 70B', provider: 'workers-ai' },
    { id: '@cf/openai/gpt-oss-120b', name: 'GPT-OSS 120B', provider: 'workers-ai' },
    { id: 'openai/gpt-oss-120b', name: 'GPT-OSS 120B', provider: 'openai', ...VERCEL },
    { id: '@cf/openai/gpt-oss-20b', name: 'GPT-OSS 20B', provider: 'workers-ai' },
    { id: '@cf/deepseek-ai/deepseek-r1', name: 'DeepSeek R1', provider: 'workers-ai' },
    { id: 'deepseek/deepseek-r1', name: 'DeepSeek R1', provider: 'deepseek', ...VERCEL },
    { id: 'deepseek/deepseek-v3.2', name: 'DeepSeek V3.2', provider: 'deepseek', ...VERCEL },
    { id: '@cf/qwen/qwen3-30b', name: 'Qwen3 30B', provider: 'workers-ai' },
    { id: 'alibaba/qwen3-max', name: 'Qwen3 Max', provider: 'alibaba', ...VERCEL },
    { id: 'alibaba/qwen3-coder', name: 'Qwen3 Coder', provider: 'alibaba', ...VERCEL },
    { id: '@cf/mistralai/mistral-small-3.1', name: 'Mistral Small 3.1', provider: 'workers-ai' },
    { id: 'mistral/mistral-large-3', name: 'Mistral Large 3', provider: 'mistral', ...VERCEL },
    { id: 'moonshotai/kimi-k2', name: 'Kimi K2', provider: 'moonshotai', ...VERCEL },
    { id: 'zai/glm-4.6', name: 'GLM-4.6', provider: 'zai', ...VERCEL },
    { id: 'cohere/command-a', name: 'Command A', provider: 'cohere', ...VERCEL },
    { id: 'amazon/nova-pro', name: 'Nova Pro', provider: 'amazon', ...VERCEL },
    { id: '@cf/ibm-granite/granite-4', name: 'Granite 4', provider: 'workers-ai' },
  ],
};
