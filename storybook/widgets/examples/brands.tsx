/*
 * Lays out provider icons in three rows, one for each variant, and connector icons in a fourth.
 * With six providers that makes 18 provider icons.
 */
import { ConnectorIcon } from '#storybook/src/components/app/connector-icon.tsx';
import { ProviderIcon } from '#storybook/src/components/app/provider-icon.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Each string is the React key, the provider and the label at once, so a duplicate would clash
 * within a row.
 */
const PROVIDERS = ['openai', 'anthropic', 'meta-llama', 'deepseek', 'cloudflare', 'somebody'];
/**
 * These three share the name "Known", so only the url tells them apart.
 */
const CONNECTORS = ['https://mcp.linear.app/sse', 'https://mcp.notion.com', 'https://github.com'];

/**
 * The last connector's url can't be parsed as an absolute URL. The const assertion keeps the
 * variants as literal types.
 */
export const examples: Examples = {
  'Brand marks': () => (
    <div className="grid grid-cols-1 gap-2.5">
      {(['logo', 'mark', 'tile'] as const).map((variant) => (
        <div key={variant} className="flex items-center gap-2.5">
          {PROVIDERS.map((provider) => (
            <ProviderIcon key={provider} provider={provider} variant={variant} label={provider} />
          ))}
        </div>
      ))}
      <div className="flex items-center gap-2.5">
        {CONNECTORS.map((url) => (
          <ConnectorIcon key={url} url={url} name="Known" />
        ))}
        <ConnectorIcon url="https://tools.example" name="workshop" />
        <ConnectorIcon url="no address" name="" size="lg" />
      </div>
    </div>
  ),
};
