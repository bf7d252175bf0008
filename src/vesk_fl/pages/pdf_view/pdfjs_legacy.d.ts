// The build of pdf.js for web views older than its newest one has no types of its own.
declare module 'pdfjs-dist/legacy/build/pdf.mjs' {
  export * from 'pdfjs-dist';
}
