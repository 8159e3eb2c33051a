/** The encrypted way between a page and the relay, over this machine's loopback alone. */
import {
  RTCDtlsFingerprint,
  RTCDtlsParameters,
  RTCDtlsTransport,
  RTCIceGatherer,
  RTCIceParameters,
  RTCIceTransport,
  type RtcpPacket,
  type RtpHeader,
  type RtpPacket,
} from 'werift';
import type { Side } from '#backend/local/calls/relay/descriptions.ts';

// AES with a counter and SHA-1, or Galois counter mode, by their registered numbers.
const CIPHERS = [7, 1] as const;

const HERE = '127.0.0.1';

type Hearing = { rtp(packet: RtpPacket): void; rtcp(packet: RtcpPacket): void };

export type Connection = Awaited<ReturnType<typeof openConnection>>;

export async function openConnection({ rtp, rtcp }: Hearing) {
  const gatherer = new RTCIceGatherer({
    iceLite: true,
    // Without those of the network there is this one left.
    useIpv4: false,
    useIpv6: false,
    interfaceAddresses: { udp4: HERE },
    additionalHostAddresses: [HERE],
  });
  const ice = new RTCIceTransport(gatherer);
  ice.connection.iceControlling = false;
  const certificate = await RTCDtlsTransport.SetupCertificate();
  const dtls = new RTCDtlsTransport({}, ice, certificate, [...CIPHERS]);
  dtls.role = 'server';
  dtls.onRtp.subscribe(rtp);
  dtls.onRtcp.subscribe(rtcp);
  await ice.gather();
  const [fingerprint] = certificate.getFingerprints();
  let begun = false;

  return {
    side: {
      user: ice.localParameters.usernameFragment,
      password: ice.localParameters.password,
      fingerprint: `${fingerprint?.algorithm} ${fingerprint?.value}`,
    },
    candidates: ice.localCandidates.map(
      (each) =>
        `${each.foundation} ${each.component} ${each.protocol} ${each.priority} ${each.ip} ${each.port} typ ${each.type}`,
    ),

    /** Waits for the page to come. One that doesn't opens a new session. */
    meet({ user, password, fingerprint }: Side) {
      if (begun) return;
      begun = true;
      const [algorithm = '', value = ''] = fingerprint.split(' ');
      ice.setRemoteParams(new RTCIceParameters({ usernameFragment: user, password }));
      dtls.setRemoteParams(
        new RTCDtlsParameters([new RTCDtlsFingerprint(algorithm, value)], 'client'),
      );
      ice
        .start()
        .then(() => dtls.start())
        .catch(() => {});
    },

    /** Grows with all that comes. Even a page that sends nothing asks now and then whether we are there. */
    heard() {
      const { packetsReceived = 0, requestsReceived = 0 } = ice.connection.nominated ?? {};
      return packetsReceived + requestsReceived;
    },

    // Neither fails: what can't be sent is lost, as on any way.
    sendRtp(content: Buffer, header: RtpHeader) {
      if (dtls.srtpStarted) void dtls.sendRtp(content, header);
    },
    sendRtcp(...packets: RtcpPacket[]) {
      if (dtls.srtpStarted) dtls.sendRtcp(packets).catch(() => {});
    },

    end: () => dtls.stop(),
  };
}
