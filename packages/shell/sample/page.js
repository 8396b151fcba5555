// What the sample's page does by itself: it remembers when the bridge was there, and what it was sent.
window.bridgeWasFirst = typeof window.sample === 'object';
window.received = [];
window.sample?.onPush('news', (payload) => window.received.push(payload));
