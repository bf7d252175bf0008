// Loaded before the module in development: its host is then the page around it, which plays the bank's app.
const { port1, port2 } = new MessageChannel();
window.tolmoHost = port1;
// Only a page of the module's own origin gets the other end.
window.parent.postMessage('tolmoHost', window.location.origin, [port2]);

export {};
