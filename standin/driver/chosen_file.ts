// Simulates the phone's file picker.
import { onTestFinished, vi } from 'vitest';

/** Until the end of the test, every page that asks for a file gets this one. */
export function chooseFile(name: string, content: BlobPart): void {
  const picker = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    const chosen = new DataTransfer();
    chosen.items.add(new File([content], name));
    this.files = chosen.files;
    this.dispatchEvent(new Event('change'));
  });
  onTestFinished(() => picker.mockRestore());
}
