// Gives a test the clipboard, which all tests share.
import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    takeClipboard(): Promise<void>;
    giveClipboard(): Promise<void>;
  }
}

/** Reserves the clipboard until the end of the test. Call this in every test that copies or pastes. */
export async function ownClipboard(): Promise<void> {
  await commands.takeClipboard();
  onTestFinished(() => commands.giveClipboard());
}
