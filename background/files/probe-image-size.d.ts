declare module 'probe-image-size/sync.js' {
  /** Reads the size of a picture from its first bytes; nothing where they don't tell. */
  export default function probe(head: Uint8Array): { width: number; height: number } | null
}
