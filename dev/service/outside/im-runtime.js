/* What the instant-messaging module needs around it; `KivoImClient` waits until the module has run. */
;(() => {
  let loaded
  window.KivoImRuntime = class KivoImRuntime {
    static ready = new Promise((resolve) => (loaded = resolve))
    importObject = { kivo: { ready: () => loaded() } }

    async run(instance) {
      instance.exports.run()
    }
  }
})()
