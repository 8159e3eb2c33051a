import { type ReactNode, useState } from 'react';
import { RpcError } from '#realtime/rpc.ts';
import { Claim } from '#src/account/claim.tsx';
import { VerifyEmail } from '#src/account/verify-email.tsx';
import { onceMore } from '#src/lib/backend/once-more.ts';
import { ServerRulesDialog } from '#storybook/src/components/app/servers/public-servers.tsx';

/** What a server asks for first. `answer` tells whether the person has done it. */
type Gate = { code: string; rules: string; answer: (done: boolean) => void };

/** One try to join; with `true`, the person has accepted the rules. */
export type Join<Answer> = (acceptRules?: true) => Promise<Answer>;

const GATES = ['NEEDS_CLAIM', 'NEEDS_VERIFIED_EMAIL', 'NEEDS_RULES'];

/**
 * Joins a server, with all that it asks for on the way: an account, an e-mail address, its rules.
 *
 * `run` gives the answer, or nothing when the person turned back. It fails as the join does. The
 * caller draws `element`, the dialog of the present step.
 *
 * ```tsx
 * const gate = useJoinGate('Harbour Lane Workshop');
 * const joined = await gate.run((acceptRules) => rpc.invites.join({ code, acceptRules }));
 * ```
 */
export function useJoinGate(name = 'This server') {
  const [gate, setGate] = useState<Gate>();

  const pass = (code: string, rules: string) =>
    new Promise<boolean>((resolve) => {
      setGate({
        code,
        rules,
        answer(done) {
          setGate(undefined);
          resolve(done);
        },
      });
    });

  async function run<Answer>(join: Join<Answer>): Promise<Answer | undefined> {
    let accepted: true | undefined;
    const getIn = () => join(accepted);
    for (;;) {
      try {
        return await onceMore(getIn);
      } catch (failure) {
        if (!(failure instanceof RpcError && GATES.includes(failure.code))) throw failure;
        if (!(await pass(failure.code, rulesIn(failure.message)))) return;
        if (failure.code === 'NEEDS_RULES') accepted = true;
      }
    }
  }

  return { run, element: gate && <GateStep gate={gate} name={name} /> };
}

/** They follow the backend's own sentence, after an empty line. */
const rulesIn = (message: string) => message.split('\n\n').slice(1).join('\n\n');

function GateStep({
  gate: { code, rules, answer },
  name,
}: {
  gate: Gate;
  name: string;
}): ReactNode {
  const turnBack = () => answer(false);
  const goOn = () => answer(true);
  switch (code) {
    case 'NEEDS_CLAIM':
      return <Claim onClose={turnBack} onClaimed={goOn} />;
    case 'NEEDS_VERIFIED_EMAIL':
      return <VerifyEmail email="" onClose={turnBack} onVerified={goOn} />;
    default:
      return (
        <ServerRulesDialog serverName={name} rules={rules} onAccept={goOn} onClose={turnBack} />
      );
  }
}
