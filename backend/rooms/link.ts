import { randomBytes } from 'node:crypto';
import type {
  RTCDataChannel,
  RTCDtlsTransport,
  RTCIceTransport,
  RtcpPacket,
  RtpHeader,
  RtpPacket,
  SrtpSession,
} from 'werift';
import { rtc } from './libraries.ts';
import { ahead } from './reception.ts';

/** The way back to a client: a UDP address, or an open TCP connection. */
export interface ReturnPath {
  id: string;
  send(data: Buffer): void;
}

interface Hearer {
  rtp(packet: RtpPacket): void;
  rtcp(packet: RtcpPacket): void;
  channel(channel: RTCDataChannel): void;
  connected(): void;
}

/** The user name and password that identify a client's connectivity checks. */
export interface Credentials {
  name: string;
  password: string;
}

const SCTP_PORT = 5000;
const AES_GCM = 7;
const AES_CM = 1;

/** One client's encrypted connection for audio, video and data. It survives changes of the client's network. */
export class Link {
  /** The last ones are current. Older ones stay valid until the client has switched over. */
  readonly credentials: Credentials[] = [];
  /** When the client's last connectivity check arrived. */
  heard = Date.now();
  /** When anything last arrived from the client. */
  arrivedAt = Date.now();
  closedAt?: number;
  private way?: ReturnPath;
  private readonly arrived = new rtc.Event<[Buffer]>();
  private readonly dtls: RTCDtlsTransport;
  private readonly sctp = new rtc.RTCSctpTransport(SCTP_PORT);
  private state: 'new' | 'opening' | 'open' | 'closed' = 'new';

  constructor(private hearer: Hearer) {
    // Replaces the library's own connectivity layer, which would contact external servers to find out its address.
    const ice = {
      role: 'controlled',
      connection: { onData: this.arrived, send: async (data: Buffer) => this.way?.send(data), close: async () => {} },
      stop: async () => {},
    };
    const { localCertificate } = rtc.RTCDtlsTransport;
    this.dtls = new rtc.RTCDtlsTransport({}, ice as unknown as RTCIceTransport, localCertificate, [AES_GCM, AES_CM]);
    this.dtls.role = 'server';
    this.sctp.setDtlsTransport(this.dtls);
    this.sctp.onDataChannel.subscribe((channel) => this.hearer.channel(channel));
    this.dtls.onRtp.subscribe((packet) => this.hearer.rtp(packet));
    this.dtls.onRtcp.subscribe((packet) => this.hearer.rtcp(packet));
    this.dtls.onStateChange.subscribe((state) => {
      if (state === 'closed' || state === 'failed') this.close();
    });
    this.renew();
  }

  get isOpen() {
    return this.state === 'open';
  }

  get fingerprint() {
    return this.dtls.localParameters.fingerprints[0]!;
  }

  /** Creates new credentials for a client that restarts its connectivity checks. */
  renew(): Credentials {
    const made = { name: randomBytes(6).toString('hex'), password: randomBytes(18).toString('base64url') };
    this.credentials.push(made);
    return made;
  }

  /** Waits for the client to connect. Its certificate must have this fingerprint. */
  async open(fingerprint: { type: string; hash: string }) {
    if (this.state !== 'new') return;
    this.state = 'opening';
    const expected = new rtc.RTCDtlsFingerprint(fingerprint.type, fingerprint.hash);
    this.dtls.setRemoteParams(new rtc.RTCDtlsParameters([expected], 'client'));
    try {
      await this.dtls.start();
      countRollovers(this.dtls.srtp);
      await this.sctp.start(SCTP_PORT);
    } catch {
      this.close();
      return;
    }
    // The connection may have been closed while it was opening.
    if (this.state !== 'opening') return;
    this.state = 'open';
    this.hearer.connected();
  }

  /** Handles a connectivity check that arrived this way. `chosen`: the client wants its packets to go there. */
  check(way: ReturnPath, chosen: boolean) {
    this.heard = this.arrivedAt = Date.now();
    if (chosen || !this.way) this.way = way;
  }

  receive(data: Buffer) {
    if (this.state === 'closed') return;
    this.arrivedAt = Date.now();
    try {
      this.arrived.execute(data);
    } catch {
      // Ignores damaged packets and other data, because anybody can send to this port.
    }
  }

  sendRtp(payload: Buffer, header: RtpHeader) {
    if (this.isOpen) void this.dtls.sendRtp(payload, header);
  }

  sendRtcp(...packets: RtcpPacket[]) {
    if (this.isOpen) void this.dtls.sendRtcp(packets);
  }

  close() {
    if (this.state === 'closed') return;
    this.state = 'closed';
    this.closedAt = Date.now();
    void this.sctp.stop().catch(() => {});
    void this.dtls.stop().catch(() => {});
    this.arrived.allUnsubscribe();
  }
}

/**
 * Sequence numbers restart at 0 after 65,535, and the number of restarts is part of the encryption. The library misses a
 * restart if a hundred packets around it are lost, and the stream would then stay silent. So this replaces its counting.
 */
export function countRollovers({ localContext, remoteContext }: SrtpSession) {
  for (const context of [localContext, remoteContext]) {
    context.updateRolloverCount = (sequence, state) => {
      const step = state.rolloverHasProcessed ? ahead(sequence, state.lastSequenceNumber) : 0;
      if (step > 0 && sequence < state.lastSequenceNumber) state.rolloverCounter++;
      else if (step < 0 && sequence > state.lastSequenceNumber && state.rolloverCounter > 0) state.rolloverCounter--;
      state.rolloverHasProcessed = true;
      state.lastSequenceNumber = sequence;
    };
  }
}
