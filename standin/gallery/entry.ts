// An item of the gallery: a control in one of its states.
import type { ComponentChildren } from 'preact';

export type GalleryEntry = { title: string; show(): ComponentChildren };
