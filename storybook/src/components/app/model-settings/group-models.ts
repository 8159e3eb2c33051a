/*
 * Turns the flat list of models into what the grid draws: groups by maker, whose rows gather the
 * same model from several gateways. groupModels drops what the search does not match, puts each
 * model left into its maker's group and hands it to addRoute, which finds or opens its row;
 * sorting comes last. Highlight splits the query with the same searchTerms, so the words that are
 * marked are the words that were searched for.
 */
import type { BotModel } from '#common/routing/models.ts';
import { makerLabel } from '#storybook/src/components/app/model-picker/model-words.ts';
import { modelMaker } from '#storybook/src/lib/brands/model-makers.ts';

/** One model, however many gateways serve it. */
export type ModelRow = {
  /**
   * The id of the model that opened the row, so it equals ids[0].
   */
  readonly key: string;
  readonly name: string;
  readonly ids: string[];
  /** By connection. */
  readonly routes: Map<string, BotModel>;
};

export type ModelGroup = {
  readonly maker: string;
  readonly label: string;
  /**
   * Every match of this maker in the order given, not sorted like rows; the checkboxes for a whole
   * maker or gateway take their ids from here.
   */
  readonly models: BotModel[];
  readonly rows: ModelRow[];
};

/**
 * A model without a gateway counts as 'cloudflare', so it gets a checkbox only under a connection
 * with that id.
 */
export const connectionOf = (model: BotModel) => model.gateway ?? 'cloudflare';

/**
 * Dropping empty strings matters for blank or padded queries: " GPT  4 " gives "gpt" and "4", and
 * a blank query gives no terms, which lets every model through.
 */
export const searchTerms = (query: string) => query.toLowerCase().split(/\s+/).filter(Boolean);

/**
 * Numeric, so "Model 4" sorts before "Model 10".
 */
const byName = new Intl.Collator(undefined, { numeric: true });

/** The models that hold each word of the search, by who made them. */
export function groupModels(
  models: readonly BotModel[],
  search: string,
  descending: boolean,
): ModelGroup[] {
  const terms = searchTerms(search);
  const groups = new Map<string, ModelGroup>();
  for (const model of models) {
    const label = makerLabel(model);
    const text = `${model.name} ${label} ${model.id}`.toLowerCase();
    if (!terms.every((term) => text.includes(term))) continue;
    const maker = modelMaker(model);
    const group = groups.get(maker) ?? { maker, label, models: [], rows: [] };
    groups.set(maker, group);
    group.models.push(model);
    addRoute(group.rows, model);
  }
  const turn = descending ? -1 : 1;
  for (const { rows } of groups.values()) {
    rows.sort((a, b) => turn * byName.compare(a.name, b.name));
  }
  return [...groups.values()].sort((a, b) => turn * (a.label < b.label ? -1 : 1));
}

/** A second model of the same name on the same gateway is another one. */
function addRoute(rows: ModelRow[], model: BotModel) {
  const connection = connectionOf(model);
  const name = model.name.toLowerCase();
  // Names match without regard to case. If a gateway has the same name twice, the second model
  // opens a row of its own; one of that name from another gateway then joins the first row that
  // still lacks that gateway.
  const same = rows.find((row) => row.name.toLowerCase() === name && !row.routes.has(connection));
  if (same) {
    same.routes.set(connection, model);
    same.ids.push(model.id);
    return;
  }
  rows.push({
    key: model.id,
    name: model.name,
    ids: [model.id],
    routes: new Map([[connection, model]]),
  });
}
