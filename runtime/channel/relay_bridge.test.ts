/** The test server returns all packets unchanged, but joined and split as TCP may do it. */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { createServer as createTlsServer } from 'node:tls';
import { afterAll, expect, test } from 'vitest';
import { makeCertificate } from '../../devnet/certificate';
import { bridgeRelay } from './relay_bridge';

/**
 * Port 0 in the functions below lets the system pick a free port, so the port must be read after
 * "listening".
 */
const LOOPBACK = '127.0.0.1';
const servers: Server[] = [];
afterAll(() => servers.forEach(server => void server.close()));

/**
 * The first byte is below 0x40, so the bridge takes this as a request: a length field of 4 plus a
 * head of 20 makes 24 bytes.
 */
const request = Buffer.from(`000100042112a442${'07'.repeat(12)}01020304`, 'hex');
/**
 * The first byte is 0x40, which marks sound or video: a length field of 5 plus a head of 4 makes 9
 * bytes.
 */
const data = Buffer.from('4000000548656c6c6f', 'hex');

async function listen(server: Server): Promise<number> {
  servers.push(server);
  await once(server.listen(0, LOOPBACK), 'listening');
  return (server.address() as AddressInfo).port;
}

test('forwards whole packets, even if TCP joins or splits them', async () => {
  const received: Buffer[] = [];
  const echo = (socket: Socket) => {
    socket.on('error', () => {});
    socket.on('data', bytes => {
      received.push(bytes);
      const all = Buffer.concat(received);
      // Wait for both packets: 24 bytes, and 9 bytes that are padded to 12.
      if (all.length < 36) return;
      // Cuts the request in its head. The bridge already reads its length, 24, from these 10 bytes
      // and must keep them until the other 14 arrive, joined with the data packet.
      socket.write(all.subarray(0, 10));
      setTimeout(() => socket.write(all.subarray(10)), 20);
    });
  };
  const port = await listen(createServer(echo));
  const bridge = await bridgeRelay({ host: LOOPBACK, port, isSecure: false });
  const socket = createSocket('udp4').bind(0, LOOPBACK);
  const pieces: Buffer[] = [];
  socket.on('message', piece => pieces.push(piece));
  for (const piece of [request, data]) socket.send(piece, bridge, LOOPBACK);
  await expect.poll(() => pieces.length).toBe(2);
  // The second packet must have 9 bytes again, without the 3 bytes of padding.
  expect(pieces).toEqual([request, data]);
  socket.close();
});

test('sends nothing to a relay with an untrusted certificate', async () => {
  const received: Buffer[] = [];
  const server = createTlsServer(makeCertificate(), socket => {
    socket.on('error', () => {});
    socket.on('data', bytes => received.push(bytes));
  });
  const port = await listen(server);
  const bridge = await bridgeRelay({ host: LOOPBACK, port, isSecure: true });
  // Listen before sending, because the bridge connects only when the first packet arrives.
  const refused = once(server, 'tlsClientError');
  const socket = createSocket('udp4');
  socket.send(request, bridge, LOOPBACK);
  await Promise.race([refused, once(server, 'secureConnection')]);
  // The callback runs once all connections have ended, so no bytes can arrive after the check.
  await new Promise(resolve => server.close(resolve));
  expect(received).toEqual([]);
  socket.close();
});
