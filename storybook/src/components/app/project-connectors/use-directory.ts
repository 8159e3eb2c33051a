import { useEffect, useEffectEvent, useState } from 'react';
import type { ConnectorListing } from '#backend/records/connector.ts';
import {
  type ConnectorActions,
  messageOf,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';

const TYPING_MS = 250;

type Found = { readonly results?: readonly ConnectorListing[]; readonly error: string };

/** What the directory knows of the words in the search field. An answer to older words never shows. */
export function useDirectory(onSearch: ConnectorActions['onSearch']) {
  const [query, setQuery] = useState('');
  const [found, setFound] = useState<Found>({ error: '' });
  const search = useEffectEvent(onSearch);

  useEffect(() => {
    let isWanted = true;
    const ask = async () => {
      const next: Found = await search(query).then(
        (results) => ({ results, error: '' }),
        (failure) => ({ results: [], error: messageOf(failure) }),
      );
      if (isWanted) setFound(next);
    };
    // Nobody is still typing where nothing stands.
    const timer = setTimeout(ask, query ? TYPING_MS : 0);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [query]);

  return {
    query,
    onQuery(text: string) {
      setQuery(text);
      setFound((now) => ({ ...now, error: '' }));
    },
    ...found,
  };
}
