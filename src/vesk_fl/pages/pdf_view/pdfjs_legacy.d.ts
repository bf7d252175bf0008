// The legacy build of pdf.js, which also runs in older web views, has no types of its own.
declare module 'pdfjs-dist/legacy/build/pdf.mjs' {
  export * from 'pdfjs-dist';
}
