// Loaded before the module in development. Makes the page around the module's frame the host of the module. That page
// simulates the bank's app.
const { port1, port2 } = new MessageChannel();
window.tolmoHost = port1;
// The browser delivers this message only to a page of the module's own origin.
window.parent.postMessage('tolmoHost', window.location.origin, [port2]);

export {};
