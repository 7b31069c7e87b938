import type { MqttClient } from 'mqtt'
import { getMqttApplyToken, type MqttBrokerConfig } from '../api'
import { bus } from '../bus'
import { IS_TEST, settings } from '../constants'
import { IslandMsgCache } from '../message-cache'
import { report } from '../report'
import { store } from '../store'
import { onMessageArrived$ } from './dispatch'

const MAX_TOPICS = 23
const KEEP_ALIVE = 50
const DEFAULT_RETRY_INTERVAL = 5
const DEFAULT_RETRY_NUMBER = 5
const ONLINE_STATE_DELAY = 200

/** A connection, or the attempt at one. It belongs to one user and is never used for another. */
interface Connection {
  uid: number
  client?: MqttClient
}

let connection: Connection | undefined
let reconnectTimer: ReturnType<typeof setTimeout> | undefined
let retryInterval = DEFAULT_RETRY_INTERVAL
let maxRetryNumber = DEFAULT_RETRY_NUMBER
/** Attempts since the last successful one. */
let retryNumber = 0
/** The endpoint in use. */
let host = ''
/** Whether items may have been published that nobody received. */
let hasGap = false

/** Remembered topics, oldest first. They outlive the client. */
const topics: string[] = []

const connectedClient = () => (connection?.client?.connected ? connection.client : undefined)

export const isMqttConnected$ = () => Boolean(connectedClient())

/** Makes sure that the signed-in user has a connection, or that one is being made. */
export async function connectMqtt$(): Promise<void> {
  const { uid } = store.state.user.user
  if (connection && connection.uid !== uid) disconnectMqtt$()
  if (connection || !uid) return
  clearTimeout(reconnectTimer)
  const own: Connection = { uid }
  connection = own
  try {
    // Only the first attempt tells the user of a refusal.
    const options = hasGap ? { allowToastCode: [] } : {}
    const [{ config }, { connect }] = await Promise.all([getMqttApplyToken(options), import('mqtt')])
    if (connection === own) open(own, config, connect)
  } catch (error) {
    console.warn('the broker connection could not be made', error)
    tryAgainLater(own)
  }
}

/** Ends the connection, whatever its state, and makes no new one. */
export function disconnectMqtt$(): void {
  clearTimeout(reconnectTimer)
  connection?.client?.end(true)
  connection = undefined
  host = ''
  retryNumber = 0
  hasGap = false
  IslandMsgCache.clearMsgList()
}

/** Gives up a lost or failed connection. The next attempt makes a new client with fresh settings. */
function tryAgainLater(lost: Connection) {
  if (connection !== lost) return
  lost.client?.end(true)
  connection = undefined
  hasGap = true
  reconnectTimer = setTimeout(connectMqtt$, retryInterval * 1000)
}

/** The endpoint in use or, once it has failed too often, the one after it. */
function chooseEndpoint(endpoints: MqttBrokerConfig['endpoints']) {
  const current = endpoints.findIndex((endpoint) => endpoint.host === host)
  const moveOn = retryNumber >= maxRetryNumber
  if (moveOn) retryNumber = 0
  const endpoint = endpoints[moveOn ? current + 1 : current] ?? endpoints[0]
  if (!endpoint) throw new Error('the service names no broker')
  return endpoint
}

/** Only this machine's own broker is reached without encryption. */
const addressOf = (host: string) => `${['127.0.0.1', 'localhost'].includes(host) ? 'ws' : 'wss'}://${host}`

function open(own: Connection, config: MqttBrokerConfig, connect: typeof import('mqtt').connect) {
  const endpoint = chooseEndpoint(config.endpoints)
  host = endpoint.host
  retryInterval = config.retryInterval || DEFAULT_RETRY_INTERVAL
  maxRetryNumber = config.retryNumber || DEFAULT_RETRY_NUMBER
  retryNumber++

  const { path, accessKey, instanceId } = settings.broker
  const address = addressOf(host)
  const clientId = `${config.groupId}@@@pc_${own.uid}`
  const startTime = Date.now()
  const client = connect(address, {
    port: config.port,
    path,
    clientId,
    username: `Token|${accessKey}|${IS_TEST ? instanceId.test : instanceId.production}`,
    password: `R|${endpoint.token}`,
    clean: true,
    keepalive: KEEP_ALIVE,
    // A token may be good for one connection only, so each attempt starts from fresh settings.
    reconnectPeriod: 0,
  })
  own.client = client

  const reportEvent = (type: string, error?: unknown) =>
    report('mqtt_event', {
      endpoint: address,
      type,
      clientId,
      connectNum: retryNumber,
      errInfo: error ? String(error) : '',
      ut: Date.now() - startTime,
    })

  client.on('connect', () => {
    retryNumber = 0
    reportEvent('connectSuccess')
    if (topics.length) client.subscribe(topics, { qos: 0 }, () => closeGap(own))
    else closeGap(own)
    setTimeout(() => {
      if (connection === own) void store.dispatch('UPDATE_USER_ONLINE_STATE', { setDefaultState: true })
    }, ONLINE_STATE_DELAY)
  })
  client.on('message', (topic, payload) => {
    if (connection === own) onMessageArrived$(topic, payload)
  })
  client.on('error', (error) => {
    reportEvent('connectFail', error)
    tryAgainLater(own)
  })
  client.on('close', () => {
    reportEvent('lostConnect')
    tryAgainLater(own)
  })
}

/** From here on every item arrives; what was cached or shown before may lack some. */
function closeGap(own: Connection) {
  if (connection !== own) return
  IslandMsgCache.clearMsgList()
  if (hasGap) bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  else if (topics.length) bus.$emit('MQTT_TOPIC_SUBSCRIBED')
  hasGap = false
}

/** Receives a topic's items from now on, also after a reconnection. The oldest of too many topics is let go. */
export function subscribeTopic$(topic: string): void {
  if (!topic || topics.includes(topic)) return
  topics.push(topic)
  if (topics.length > MAX_TOPICS) unsubscribeTopic$(topics[0]!)
  connectedClient()?.subscribe(topic, { qos: 0 }, () => bus.$emit('MQTT_TOPIC_SUBSCRIBED'))
}

export function unsubscribeTopic$(topic: string): void {
  if (!topic) return
  const place = topics.indexOf(topic)
  if (place >= 0) topics.splice(place, 1)
  connectedClient()?.unsubscribe(topic)
}
