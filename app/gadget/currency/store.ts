export { GET_POINTS_BASEINFO, LOAD_POINTS, SET_POINTS_CONFIG, usePoints } from '../runtime/store'
