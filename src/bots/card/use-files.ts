import { useState } from 'react';
import { mayPass, sayError } from '#src/lib/backend/failures.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';

/** The files of a bot, once somebody asks for them. From then on they follow what the bot does. */
export function useFiles(botId: string) {
  const [wanted, setWanted] = useState(false);
  const { data, error, refetch } = useQuery('bots.files', { key: botId }, { enabled: wanted });
  return {
    files: wanted ? data : undefined,
    /** Nothing where another try would be refused as well. */
    retry: mayPass(error) ? () => void refetch() : undefined,
    problem: error && !data ? sayError(error, "Couldn't load the files.") : undefined,
    load() {
      if (wanted) void refetch();
      else setWanted(true);
    },
  };
}
