// A server with tools of its own for an agent, in all three ways in which such servers are reached. Run as a program, it
// talks over its standard input and output.
import { createHash, randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json, text } from 'node:stream/consumers';
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { SSEServerTransport } from '@modelcontextprotocol/sdk/server/sse.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import { StreamableHTTPServerTransport } from '@modelcontextprotocol/sdk/server/streamableHttp.js';
import { z } from 'zod';

const red =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==';

/**
 * Makes a new server for each connection, because an `McpServer` serves one transport at a time.
 */
function toolServer(): McpServer {
  const server = new McpServer({ name: 'test', version: '1' });
  const told = (answer: string) => ({ content: [{ type: 'text' as const, text: answer }] });
  server.registerTool(
    'echo',
    { description: 'Says it again.', inputSchema: { text: z.string() }, annotations: { readOnlyHint: true } },
    async ({ text: said }) => {
      // The word "roots" turns the question around: the server asks the client for its folders and
      // answers with their addresses, joined by commas. The client must support that request.
      if (said === 'roots') return told((await server.server.listRoots()).roots.map(({ uri }) => uri).join());
      // Tells in which folder the process runs, or the `PLACE` it was given, so a test can check
      // how the server was started.
      return told(`${said} from ${process.env.PLACE ?? process.cwd()}`);
    },
  );
  server.registerTool('picture', { description: 'Draws.' }, async () => ({
    content: [
      { type: 'image', data: red, mimeType: 'image/png' },
      { type: 'resource_link', uri: 'https://example.com/deck.pptx', name: 'deck.pptx' },
    ],
  }));
  // One text of 34,603,008 letters, built only when the tool is called. It does end, but only far
  // beyond the size of a usual answer.
  server.registerTool('flood', { description: 'Never stops.' }, async () => told('x'.repeat(33 * 2 ** 20)));
  // An error within a regular result, which the model gets to read, not a failure of the protocol.
  server.registerTool('refuse', { description: 'Says no.' }, async () => ({
    ...told('Not today.'),
    isError: true,
  }));
  return server;
}

/** One question over HTTP. */
export async function answerMcp(request: IncomingMessage, response: ServerResponse): Promise<void> {
  // Without a generator for session ids the transport keeps no session. Each request gets a server
  // and a transport of its own, and nothing is remembered between two of them.
  const transport = new StreamableHTTPServerTransport({});
  await toolServer().connect(transport as Parameters<McpServer['connect']>[0]);
  await transport.handleRequest(request, response);
}

export interface ToolService {
  /** `/mcp` and `/sse` answer who is signed in or who needs not; `/slow` never answers. */
  readonly address: string;
  /** What was asked of the sign-in, such as "register" and "revoke refresh_token". */
  readonly signIns: string[];
  /** All access tokens given so far are void; renewing works while `renews`. */
  expire(renews?: boolean): void;
  close(): void;
}

/** With `signsIn`, tools are for those alone who signed in. */
export async function startToolService({ signsIn = false } = {}): Promise<ToolService> {
  const signIns: string[] = [];
  const sse = new Map<string, SSEServerTransport>();
  // Access tokens that are accepted now: `newTokens` adds to them and `expire` empties them.
  const valid = new Set<string>();
  // From each code to the challenge it was asked with, for the check at `/token`.
  const challenges = new Map<string, string>();
  let renews = true;
  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const { pathname, searchParams } = new URL(request.url!, service.address);
    const send = (status: number, body: unknown, headers = {}) =>
      response
        .writeHead(status, { 'content-type': 'application/json', ...headers })
        .end(JSON.stringify(body));
    // The refresh token isn't kept: whether renewing works depends on `renews` alone. The lifetime
    // of 3600 seconds is only told; a token ends by `expire`.
    const newTokens = () => {
      const access_token = randomUUID();
      valid.add(access_token);
      send(200, { access_token, token_type: 'Bearer', refresh_token: randomUUID(), expires_in: 3600 });
    };
    // Only the first two parts of the path count, because clients may add the resource's path to a
    // well-known address: `/.well-known/oauth-protected-resource/mcp` is answered like the one
    // without `/mcp`.
    switch (pathname.split('/').slice(0, 3).join('/')) {
      case '/slow':
        // Nothing is written, so the request hangs until the client gives up or `close` breaks the
        // connection.
        return;
      case '/.well-known/oauth-protected-resource':
        return send(200, { resource: service.address, authorization_servers: [service.address] });
      case '/.well-known/oauth-authorization-server':
        return send(200, {
          issuer: service.address,
          response_types_supported: ['code'],
          code_challenge_methods_supported: ['S256'],
          authorization_endpoint: `${service.address}/authorize`,
          token_endpoint: `${service.address}/token`,
          registration_endpoint: `${service.address}/register`,
          revocation_endpoint: `${service.address}/revoke`,
        });
      case '/register':
        signIns.push('register');
        // Sends back what the client told about itself, with a new id added, as a registration is
        // answered in OAuth.
        return send(201, { ...((await json(request)) as object), client_id: randomUUID() });
      case '/authorize': {
        signIns.push('authorize');
        const code = randomUUID();
        challenges.set(code, searchParams.get('code_challenge')!);
        const back = new URL(searchParams.get('redirect_uri')!);
        back.search = String(new URLSearchParams({ code, state: searchParams.get('state')! }));
        return response.writeHead(302, { location: back.href }).end();
      }
      case '/token': {
        const asked = new URLSearchParams(await text(request));
        if (asked.get('grant_type') === 'refresh_token') {
          signIns.push('renew');
          return renews ? newTokens() : send(400, { error: 'invalid_grant' });
        }
        // The S256 method of PKCE: the hash of the verifier must equal the challenge sent to
        // `/authorize`. An unknown code has no challenge, so it fails, too.
        const proof = createHash('sha256').update(asked.get('code_verifier')!).digest('base64url');
        const isRight = challenges.get(asked.get('code')!) === proof;
        return isRight ? newTokens() : send(400, { error: 'invalid_grant' });
      }
      case '/revoke':
        signIns.push(`revoke ${new URLSearchParams(await text(request)).get('token_type_hint')}`);
        return send(200, {});
    }
    // Comes after the switch, because signing in must work without a token. `slice(7)` cuts off
    // "Bearer "; without the header an empty text is looked up, which is never among the tokens.
    if (signsIn && !valid.has(request.headers.authorization?.slice(7) ?? '')) {
      const metadata = `${service.address}/.well-known/oauth-protected-resource`;
      // The header tells the client where to read about the sign-in; from there it finds the
      // addresses for registering, authorizing and tokens.
      return send(401, {}, { 'www-authenticate': `Bearer resource_metadata="${metadata}"` });
    }
    if (pathname === '/mcp') return answerMcp(request, response);
    if (pathname === '/sse') {
      const transport = new SSEServerTransport('/messages', response);
      // Over SSE, answers go out on this open stream while questions arrive as separate requests
      // to `/messages`. The session id brings the two together, so the transport must be kept.
      sse.set(transport.sessionId, transport);
      return toolServer().connect(transport);
    }
    const transport = sse.get(searchParams.get('sessionId') ?? '');
    if (transport) return transport.handlePostMessage(request, response);
    send(404, {});
  };
  // `answer` is async, so a failure is caught and printed here; otherwise it would be an unhandled
  // rejection and could end the process.
  const server = createServer((request, response) => void answer(request, response).catch(console.error));
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  const service: ToolService = {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    signIns,
    // After this, the next request with an old token gets a 401. With true the client can renew
    // quietly; with false it hears `invalid_grant` and has to sign in again.
    expire(canRenew = true) {
      valid.clear();
      renews = canRenew;
    },
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
  return service;
}

// Only when run as a program. An import, as by the account service, must leave standard input and
// output alone.
if (import.meta.main) await toolServer().connect(new StdioServerTransport());
