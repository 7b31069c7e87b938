/* The instant-messaging client: it hears which channels of the user's islands have something new. */
;(() => {
  const RETRY_MS = 5000

  window.KivoImClient = class KivoImClient {
    onConnecting = () => {}
    onLog = () => {}
    onRoomRedDot = () => {}
    #socket
    #timer

    async connect(host, token, clientType) {
      await window.KivoImRuntime.ready
      this.disconnect()
      this.onConnecting()
      const socket = new WebSocket(`${host}?${new URLSearchParams({ token, clientType })}`)
      this.#socket = socket
      socket.addEventListener('message', ({ data }) => {
        const { islandId, channelId, messageId, createTime, sender, action } = JSON.parse(data)
        this.onRoomRedDot(islandId, channelId, messageId, createTime, sender, action)
      })
      socket.addEventListener('close', () => {
        if (this.#socket !== socket) return
        this.onLog('the connection was lost')
        this.#timer = setTimeout(() => this.connect(host, token, clientType), RETRY_MS)
      })
    }

    disconnect() {
      clearTimeout(this.#timer)
      const socket = this.#socket
      this.#socket = undefined
      socket?.close()
    }
  }
})()
