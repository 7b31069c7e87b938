/*
 * Connects the user directly to each other member over WebRTC, while a WebSocket to the service
 * carries the signals that set these connections up. The newcomer gets the list of members and
 * sends each of them an offer; those already there create their side when the first signal of an
 * unknown id comes in, and answer. Signals of one peer wait in that peer's own queue, as each may
 * depend on the state that the one before has left. What the engine needs to know goes out through
 * the events given to the constructor.
 */
import type { SignalFromService, SignalToPeer } from '../service/voice-signalling'

/** What the engine hears of the others in the room. */
export interface RoomEvents {
  /** The service has let the user in, or not. */
  entered(isIn: boolean): void
  heard(uid: number, stream: MediaStream): void
  muted(uid: number, muted: boolean): void
  left(uid: number): void
}

interface Peer {
  uid: number
  connection: RTCPeerConnection
  /** Signals take effect one after the other. */
  line: Promise<void>
}

export interface PeerStats {
  uid: number
  /** There and back, in milliseconds. */
  delay: number
  lostPercent: number
  sentBytes: number
}

/** A voice channel: a connection to each of the others, introduced by the service. */
export class Room {
  readonly #address: string
  #socket!: WebSocket
  readonly #track: MediaStreamTrack
  readonly #events: RoomEvents
  /**
   * Keyed by the id that the service gives a member, not by uid: one uid may be here under two
   * ids.
   */
  readonly #peers = new Map<number, Peer>()
  #isIn = false
  #hasLeft = false

  constructor(address: string, track: MediaStreamTrack, events: RoomEvents) {
    this.#address = address
    this.#track = track
    this.#events = events
    this.#enter()
  }

  #enter(): void {
    if (this.#hasLeft) return
    this.#socket = new WebSocket(this.#address)
    this.#socket.onmessage = ({ data }) => this.#onSignal(JSON.parse(data as string) as SignalFromService)
    this.#socket.onclose = () => {
      console.warn('the voice service has closed the connection')
      // Once the user is in, a lost socket is only logged, and the peer connections stay as they
      // are.
      if (this.#isIn) return
      // An engine that finds no network goes in once there is one.
      if (navigator.onLine) this.#events.entered(false)
      else window.addEventListener('online', () => this.#enter(), { once: true })
    }
  }

  #send(to: number, signal: SignalToPeer): void {
    // A signal is dropped unless the socket is open; `send` would throw while it is still
    // connecting.
    if (this.#socket.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify({ to, signal }))
  }

  #onSignal(message: SignalFromService): void {
    if ('members' in message) {
      this.#isIn = true
      this.#events.entered(true)
      // Whoever comes greets those who are there.
      for (const { id, uid } of message.members) this.#offer(id, this.#meet(id, uid))
    } else if ('left' in message) {
      this.#part(message.left)
    } else {
      const { id, uid } = message.from
      const peer = this.#peers.get(id) ?? this.#meet(id, uid)
      this.#inTurn(peer, () => this.#take(id, peer, message.signal))
    }
  }

  #meet(id: number, uid: number): Peer {
    const connection = new RTCPeerConnection()
    const peer: Peer = { uid, connection, line: Promise.resolve() }
    this.#peers.set(id, peer)
    connection.addTrack(this.#track)
    connection.onicecandidate = ({ candidate }) => {
      if (candidate) this.#send(id, { candidate: candidate.toJSON() })
    }
    connection.ontrack = ({ track }) => this.#events.heard(uid, new MediaStream([track]))
    return peer
  }

  #inTurn(peer: Peer, work: () => Promise<void>): void {
    // The `catch` sits at the end of the chain, so the stored promise never rejects and one failed
    // signal doesn't stop those after it. Work that was still queued when the connection closed
    // fails quietly.
    peer.line = peer.line.then(work).catch((error) => {
      if (peer.connection.signalingState !== 'closed') console.error('a voice signal failed', error)
    })
  }

  #offer(id: number, peer: Peer): void {
    this.#inTurn(peer, () => this.#describe(id, peer))
  }
  async #describe(id: number, { connection }: Peer): Promise<void> {
    // Without an argument the browser picks the kind itself: an offer in the stable state, an
    // answer after a remote offer. That is why greeting and answering share this method.
    await connection.setLocalDescription()
    this.#send(id, { description: connection.localDescription!.toJSON(), muted: !this.#track.enabled })
  }

  async #take(id: number, peer: Peer, signal: SignalToPeer): Promise<void> {
    if ('candidate' in signal) return peer.connection.addIceCandidate(signal.candidate)
    if ('description' in signal) {
      await peer.connection.setRemoteDescription(signal.description)
      // Only an offer is answered; an answer ends the exchange.
      if (signal.description.type === 'offer') await this.#describe(id, peer)
    }
    this.#events.muted(peer.uid, signal.muted)
  }

  #part(id: number): void {
    const peer = this.#peers.get(id)
    if (!peer) return
    this.#peers.delete(id)
    peer.connection.close()
    // `left` is told when the last connection of this uid goes. With ids 4 and 9 both of uid 7,
    // parting from 4 says nothing yet.
    const isStillThere = [...this.#peers.values()].some(({ uid }) => uid === peer.uid)
    if (!isStillThere) this.#events.left(peer.uid)
  }

  mute(muted: boolean): void {
    // A disabled track goes on as silence, so muting needs no new offer.
    this.#track.enabled = !muted
    for (const id of this.#peers.keys()) this.#send(id, { muted })
  }

  leave(): void {
    this.#hasLeft = true
    // Taken off first, or closing before entry would be reported as a refusal.
    this.#socket.onclose = null
    this.#socket.close()
    for (const { connection } of this.#peers.values()) connection.close()
    this.#peers.clear()
  }

  stats(): Promise<PeerStats[]> {
    return Promise.all(
      Array.from(this.#peers.values(), async ({ uid, connection }) => {
        const stats: PeerStats = { uid, delay: 0, lostPercent: 0, sentBytes: 0 }
        for (const entry of (await connection.getStats()).values() as Iterable<
          Record<string, number | string>
        >) {
          if (entry.type === 'candidate-pair' && entry.nominated) {
            // The browser gives seconds: 0.045 becomes 45.
            stats.delay = Number(entry.currentRoundTripTime ?? 0) * 1000
          }
          if (entry.type === 'outbound-rtp') stats.sentBytes = Number(entry.bytesSent)
          if (entry.type === 'inbound-rtp') {
            // RTP counts duplicates as received, so the number of lost packets can be negative.
            const lost = Math.max(0, Number(entry.packetsLost))
            // 5 lost and 95 received give 5. `|| 1` applies to the whole sum and avoids 0 / 0
            // before the first packet.
            stats.lostPercent = (100 * lost) / (lost + Number(entry.packetsReceived) || 1)
          }
        }
        return stats
      }),
    )
  }
}
