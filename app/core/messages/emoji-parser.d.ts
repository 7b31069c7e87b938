declare module '@twemoji/parser' {
  export function parse(
    text: string,
    options?: { buildUrl?: (codePoints: string) => string },
  ): { url: string; text: string; indices: [start: number, end: number] }[]
}
