// Makes a length without a unit in `style` a type error: Preact doesn't add "px", and browsers ignore a plain number.
import 'preact';

type Length = string | 0 | null | undefined;

declare module 'preact' {
  interface CSSProperties {
    width?: Length;
    minWidth?: Length;
    maxWidth?: Length;
    height?: Length;
    minHeight?: Length;
    maxHeight?: Length;
    inset?: Length;
    top?: Length;
    right?: Length;
    bottom?: Length;
    left?: Length;
    margin?: Length;
    marginTop?: Length;
    marginBottom?: Length;
    padding?: Length;
    gap?: Length;
    borderRadius?: Length;
    fontSize?: Length;
  }
}
