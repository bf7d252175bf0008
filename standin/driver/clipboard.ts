// The clipboard, for tests that copy something.
import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    takeClipboard(): Promise<void>;
    giveClipboard(): Promise<void>;
  }
}

/** Until the test's end nobody else copies anything. */
export async function ownClipboard(): Promise<void> {
  await commands.takeClipboard();
  onTestFinished(() => commands.giveClipboard());
}
