// Lets the customer pick a file on the phone.

/**
 * Opens the phone's file picker. Call this function in the handler of a tap. Otherwise the browser blocks the picker.
 * Resolves with undefined if the customer cancels. The extensions, such as "xml", are only a hint for the picker, so
 * check the format of the picked file.
 */
export function pickFile(...extensions: readonly string[]): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = extensions.map((extension) => `.${extension}`).join();
  input.hidden = true;
  // While the picker is open, the input must be on the page. Otherwise it could be garbage-collected.
  document.body.append(input);
  const picked = new Promise<File | undefined>((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]));
    input.addEventListener('cancel', () => resolve(undefined));
  });
  input.click();
  return picked.finally(() => input.remove());
}
