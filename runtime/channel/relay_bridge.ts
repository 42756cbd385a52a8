/**
 * Lets pages use call relays that accept only TCP or TLS. Forwards packets between such a relay and a local
 * UDP port. Over TCP, packets with sound or video are padded to a multiple of four bytes.
 */
import { createSocket, type RemoteInfo } from 'node:dgram';
import { once } from 'node:events';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { connect as connectTls } from 'node:tls';
import type { RelayAddress } from './own_contract';

const LOOPBACK = '127.0.0.1';
const HEAD = 4;
const REQUEST_HEAD = 20;

const bridges = new Map<string, Promise<number>>();

/** Returns the local UDP port whose packets are forwarded to this relay. */
export function bridgeRelay(relay: RelayAddress): Promise<number> {
  const key = JSON.stringify(relay);
  const bridge = bridges.get(key) ?? openBridge(relay);
  bridges.set(key, bridge);
  return bridge;
}

async function openBridge(relay: RelayAddress): Promise<number> {
  const bridge = createSocket('udp4');
  const connections = new Map<number, Socket>();
  bridge.on('message', (piece, { port }: RemoteInfo) => {
    const connection = connections.get(port) ?? connectTo(relay);
    if (!connections.has(port)) {
      connections.set(port, connection);
      readPieces(connection, answer => bridge.send(answer, port, LOOPBACK));
      // Ignore the error, because the call continues without this relay.
      connection.on('error', () => {});
      connection.once('close', () => connections.delete(port));
    }
    connection.write(piece);
    const padding = isData(piece) ? -piece.length & 3 : 0;
    if (padding > 0) connection.write(Buffer.alloc(padding));
  });
  bridge.bind(0, LOOPBACK).unref();
  await once(bridge, 'listening');
  return (bridge.address() as AddressInfo).port;
}

function connectTo({ host, port, isSecure, name }: RelayAddress): Socket {
  return isSecure ? connectTls({ host, port, servername: name }) : connect({ host, port });
}

function readPieces(connection: Socket, take: (piece: Buffer) => void): void {
  let waiting = Buffer.alloc(0);
  connection.on('data', (bytes: Buffer) => {
    waiting = Buffer.concat([waiting, bytes]);
    while (waiting.length >= HEAD) {
      const length = waiting.readUInt16BE(2) + (isData(waiting) ? HEAD : REQUEST_HEAD);
      const end = isData(waiting) ? (length + 3) & ~3 : length;
      if (waiting.length < end) return;
      take(waiting.subarray(0, length));
      waiting = waiting.subarray(end);
    }
  });
}

/** Returns true for packets with sound or video, and false for requests and their answers. */
const isData = (piece: Buffer) => piece[0] >> 6 === 1;
