import { useEffect, useMemo, useRef, useState } from 'react';
import { projectGithubClient } from '#src/github/project-github.ts';
import { linkInBackground } from '#src/github/repository-link.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import type { ChatSource } from '#src/new-project/chat-source.ts';
import { dropDraft, keepDraft, readDraft } from '#src/new-project/draft.ts';
import { markWelcomeStep } from '#src/servers/use-welcome-steps.ts';
import { onceSettingsClose, openSettings } from '#src/settings-state.ts';
import { getPrefs } from '#src/voice-prefs.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import {
  NewProjectDialog,
  type NewProjectInput,
} from '#storybook/src/components/app/new-project-dialog.tsx';
import { offerHomelessWords } from '#storybook/src/lib/offer-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type Server = { id: string; name: string };

/** Opens the dialog: for the open server, or for any of the person's where the chat belongs to none. */
export function startProject(from?: ChatSource) {
  const { server, servers = [], me } = getPlace();
  if (!me) return;
  if (from && !from.server) {
    const offered = servers.map(({ _id: id, name }) => ({ id, name }));
    if (offered.length) openDialog(NewProject, { servers: offered, viewerId: me.id, from });
    return;
  }
  if (!server) return;
  const here = [{ id: server._id, name: server.name }];
  openDialog(NewProject, { servers: here, viewerId: me.id, from });
}

type NewProjectProps = {
  servers: readonly Server[];
  /** The one to begin with, if not the first. */
  first?: string | undefined;
  viewerId: string;
  from?: ChatSource | undefined;
  onClose: () => void;
};

export function NewProject({ servers, first, viewerId, from, onClose }: NewProjectProps) {
  // A server's own ways lead here only where the person may.
  const offered = useMakeable(servers, !!from && !from.server);
  const [chosen, setChosen] = useState(first ?? servers[0]?.id ?? '');
  const serverId = offered.some(({ id }) => id === chosen) ? chosen : (offered[0]?.id ?? chosen);
  const startId = from?.channelId ?? serverId;
  // Somebody else may have signed in since, or the server be gone.
  const isHere = usePlace(
    ({ me, servers: known }) => me?.id === viewerId && !!known?.some(({ _id }) => _id === serverId),
  );
  useCloseWithout(isHere, () => {
    const { name, goal } = readDraft(startId) ?? {};
    offerHomelessWords([name, goal].filter(Boolean).join('\n\n'));
    dropDraft(startId);
    onClose();
  });
  useCloseWithout(offered.length, () => {
    toast.error('You can’t make projects in any of your servers.');
    onClose();
  });
  const close = useRef(onClose);
  close.current = onClose;

  const github = useMemo(
    () =>
      projectGithubClient({
        serverId,
        viewerId,
        serverSettings() {
          close.current();
          connectServer(serverId, () =>
            openDialog(NewProject, { servers, first: serverId, viewerId, from }),
          );
        },
      }),
    [serverId, viewerId, servers, from],
  );

  if (!isHere) return null;
  return (
    <NewProjectDialog
      github={github}
      servers={offered}
      serverId={serverId}
      onServerChange={setChosen}
      defaultName={from?.projectName}
      description={from && `Starts from ${from.name}. The coordinator reads it first.`}
      draft={readDraft(startId)}
      onDraft={(draft) => keepDraft(startId, draft)}
      onSubmit={async (input) => {
        await create({ serverId, viewerId, from, input });
        dropDraft(startId);
      }}
      onClose={onClose}
    />
  );
}

/** Leads to where a server is connected, and back once the settings are closed. */
function connectServer(serverId: string, back: () => void) {
  // The settings show the pages of the open server.
  if (getPlace().server?._id !== serverId) openPlace({ room: serverId });
  openSettings('server-connections', 'server-github');
  onceSettingsClose(back);
}

/** Those where the person may make projects, as soon as that is known. */
function useMakeable(servers: readonly Server[], asks: boolean): readonly Server[] {
  const [makeable, setMakeable] = useState(servers);
  useEffect(() => {
    if (!asks) return;
    let wanted = true;
    const asked = servers.map(async (server) => {
      const detail = await rpc.servers.get({ serverId: server.id });
      return detail?.can.includes('can_create_projects') ? server : undefined;
    });
    Promise.all(asked).then(
      (found) => {
        if (wanted) setMakeable(found.filter((server) => server !== undefined));
      },
      // The backend tells when one of them is chosen.
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [servers, asks]);
  return makeable;
}

type Wish = {
  serverId: string;
  viewerId: string;
  from?: ChatSource | undefined;
  input: NewProjectInput;
};

async function create({ serverId, viewerId, from, input }: Wish) {
  const { name, goal, repository } = input;
  const purpose = goal || name;
  const source = from && { name: from.name, channelId: from.channelId, link: from.link };
  const made = makeOnce(['project', serverId, name, purpose, source], {
    make: () =>
      rpc.projects.create({
        ...{ serverId, name, purpose },
        ...(source && { from: source }),
        defaults: getPrefs().projectDefaults,
      }),
    list: async () =>
      ((await rpc.servers.get({ serverId }))?.channels ?? []).map((channel) => ({
        ...channel,
        id: channel._id,
      })),
    find: (channel) =>
      channel.bot_project && channel.name === name ? { groupId: channel.id } : undefined,
  });
  const { groupId } = await saying(made, 'Couldn’t create the project.');
  if (repository) {
    linkInBackground(viewerId, groupId, repository, {
      read: (id) => rpc.projects.get({ groupId: id }),
      select: rpc.github.selectRepository,
    });
  }
  markWelcomeStep(serverId, 'project');
  expectChannel(groupId);
  openPlace({ room: serverId, channelId: groupId }, { write: true });
}
