declare module 'less/lib/less/index.js' {
  interface Less {
    PluginLoader: unknown
    /** Rejects when the text is no whole style sheet. */
    parse: (source: string) => Promise<unknown>
    render: (source: string) => Promise<{ css: string }>
  }
  export default function createLess(environment: object, fileManagers: unknown[]): Less
}
