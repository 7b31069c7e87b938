/** What every view has by name: the functions of the stores and the events of the page. Each is its own value. */
const NAMES = [
  'UPDATE_USER_INFO_BY_TOKEN',
  'LOGIN_SUCCESS',
  'LOGOUT',
  'GET_SYSTEM_INFO',
  'SET_NAVBAR_HEIGHT',
  'GET_COMMON_ISLAND_INFO',
  'EVENTBUS_LOGIN',
  'EVENTBUS_LOADING',
  'ROUTER_PUSH_EVENT',
  'APP_BACKED_EVENT',
  'REFRESH_LIST',
  'LISTING_DETAIL_UPDATE',
  'LISTING_INDEX_UPDATE',
  'LISTING_DETAIL_PUSH_ITEM',
  'SELECT_LISTING_TAGS',
] as const

export const names = Object.fromEntries(NAMES.map((name) => [name, name])) as {
  [Name in (typeof NAMES)[number]]: Name
}
