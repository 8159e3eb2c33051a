import { createServer } from 'node:http';

createServer((_request, response) => response.writeHead(404).end()).listen(0, '127.0.0.1');
