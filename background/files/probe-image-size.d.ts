declare module 'probe-image-size/sync.js' {
  export interface PictureSize {
    width: number
    height: number
  }
  /** Reads the size of a picture from its first bytes; nothing where they don't tell. */
  export default function probe(
    head: Uint8Array,
  ): (PictureSize & { type: string; variants?: PictureSize[] }) | null
}
