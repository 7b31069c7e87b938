/* The service's common web script: it tells the collector what somebody sees on a page. */
;(() => {
  const { origin } = new URL(document.currentScript.src)

  window._ki = {
    reportEvent(eventName, params) {
      new Image().src = `${origin}/v1/s/log.gif?${new URLSearchParams({ eventName, ...params })}`
    },
  }
})()
