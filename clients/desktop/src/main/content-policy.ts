// What our pages may load. Scripts come from the application alone; everything that users can put into a page of blocks
// or a message (pictures, players) comes from anywhere, in frames that reach nothing of ours.

export const CONTENT_POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  // Components set styles on elements and insert style sheets of their own.
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  'img-src * data: blob:',
  'media-src * data: blob:',
  'frame-src https:',
  // Uploads go to the storage that the service names; relays on this machine are probed by WebSocket.
  'connect-src * ws: wss: data: blob:',
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');
