// Has the customer pick a file on the phone.

/**
 * Shows the phone's own picker; call it when something is tapped. Gives nothing when the customer thinks better of it.
 * The extensions, such as "xml", are a hint to the picker: check what comes.
 */
export function pickFile(...extensions: readonly string[]): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = extensions.map((extension) => `.${extension}`).join();
  input.hidden = true;
  // On the page, so that it isn't cleared away while the picker is open.
  document.body.append(input);
  const picked = new Promise<File | undefined>((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]));
    input.addEventListener('cancel', () => resolve(undefined));
  });
  input.click();
  return picked.finally(() => input.remove());
}
